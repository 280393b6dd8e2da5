import { onMounted, reactive, type ShallowRef } from 'vue'
import { dispatch } from '@/apps/actions'
import { app } from '@/services/config'
import type { PageHandle } from '@/kit/pages/types'
import { canvasFile } from '@/kit/pictures'
import { hideLoading, showLoading } from '@/kit/voices'
import type { ShareRecord } from '@/model/shares'
import { $utils } from '@/services'
import { ask } from '@/services/dialogs'
import { showFailure } from '@/services/failure'
import { designPoster } from './dialogs'
import { drawPoster } from './drawPoster'
import { settingsOf } from './posterRules'
import { useShareTools } from './useShareTools'

const { DC, forceAssignTo, getPageInfo, uiService } = $utils

/** What a share leads to, for its picture. */
interface Source {
  iconImageUrl?: string
  logo?: string
  avatar?: string
}

/** A share as a poster, and what its owner does with it. */
export function useSharePoster(page: PageHandle, canvas: Readonly<ShallowRef<HTMLCanvasElement | null>>) {
  const { object, vars } = getPageInfo(page.options) ?? {}
  const share = reactive({ ...object }) as unknown as ShareRecord
  const source = (vars?.source ?? DC.getSubject()) as Source
  const logo = source.iconImageUrl || source.logo || source.avatar
  const text = `${uiService.getGlobalSetting('downloadUrl') || app.downloadPage}?s=${share.idCode}`

  let turn = 0
  let drawing = Promise.resolve()
  function draw() {
    const mine = ++turn
    drawing = drawPoster(canvas.value!, { share, text, logo }, () => mine !== turn)
    return drawing
  }
  onMounted(async () => {
    if (!share.idCode) return
    showLoading('生成中...')
    await draw().then(hideLoading, showFailure)
  })

  const { hand, save, end } = useShareTools(page, {
    link: () => ({ ...share, text }),
    // one that is still being drawn is waited for
    picture: () => drawing.then(() => canvasFile(canvas.value!)),
  })

  async function edit() {
    const edited = await ask(designPoster, { object: { ...share, settings: settingsOf(share) } })
    if (!edited) return
    forceAssignTo(share, edited)
    page.setTitle(share.title)
    try {
      await dispatch('apps/common/setShareSettings', { object: share, vars: share })
      await draw()
    } catch (error) {
      showFailure(error)
    }
  }

  return { share, hand, save, edit, end }
}
