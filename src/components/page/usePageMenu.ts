import { shallowReactive, shallowRef, watch, type Ref } from 'vue'
import type { ActionRecord } from '@/model/actions'
import type { ObjectRecord } from '@/model/objects'
import { showFailure } from '@/services/failure'
import { silently } from '@/services/gateway'
import type QnSovfContainer from './QnSovfContainer.vue'
import type { Acl } from './useServerActions'

type Container = InstanceType<typeof QnSovfContainer>

interface MenuSource {
  customObjects: Partial<ObjectRecord>[]
  customActions: ActionRecord[]
  autoRefresh: boolean
}

const emptyAcl = (): Acl => shallowReactive({ actions: [] })

/** One menu of what the server offers for the page's object and for further objects, and of the page's own actions. */
export function usePageMenu(
  source: Readonly<MenuSource>,
  pageContainer: Ref<Container | null>,
  customContainers: Ref<Container[] | null>,
) {
  const acl = emptyAcl()
  const customAcls = shallowRef<Acl[]>([])
  watch(
    () => source.customObjects,
    (objects, before = []) => {
      // an object that stays keeps what was loaded for it
      const known = new Map(before.map(({ idCode }, index) => [idCode, customAcls.value[index]]))
      customAcls.value = objects.map(({ idCode }) => known.get(idCode) ?? emptyAcl())
    },
    { immediate: true },
  )

  async function furtherActions() {
    // the page's own menu opens without them, too
    if (!source.autoRefresh)
      await Promise.allSettled((customContainers.value ?? []).map(({ refresh }) => silently(refresh)))
    return [...customAcls.value.flatMap(({ actions }) => actions), ...source.customActions]
  }

  const showMenu = () => pageContainer.value?.popupMenu(furtherActions).catch(showFailure)

  return { acl, customAcls, showMenu }
}
