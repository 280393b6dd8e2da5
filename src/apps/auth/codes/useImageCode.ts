import { nextTick, shallowRef, type Component } from 'vue'
import { late } from '@/kit/late'
import type { PageHandle } from '@/kit/pages'
import { DC } from '@/services/dc'
import { getGlobalSetting } from '@/services/settings'
import { viewService } from '@/services/viewService'

const loadContainer = late(() => import('@/components/QnPopupCardContainer.vue'))

/** The image code that the server may want before it sends an SMS. The page draws `popup` once there is one. */
export function useImageCode(page: PageHandle) {
  const popup = shallowRef<Component>()

  /** Empty when none is wanted, undefined when the user gave up. */
  async function askImageCode(): Promise<string | undefined> {
    if (!getGlobalSetting(DC.NEEDIMAGECODE_KEY)) return ''
    popup.value ??= (await loadContainer()).default
    await nextTick()
    return new Promise(resolve => {
      const events = { confirm: (code: string) => resolve(code), close: () => resolve(undefined) }
      viewService.popupCard(page, { viewPath: 'apps/auth/cards/CrdVerifyCaptcha' }, { events })
    })
  }
  return { popup, askImageCode }
}
