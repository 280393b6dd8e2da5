/*
 * Loads the tree of an event's project once the component is mounted, and opens the event chosen
 * in it. The root is worked out once from the given event and supplies both the id for the request
 * and the tree's title. The tree stays undefined until the load succeeds, and also after it fails.
 * The choice is a list, of which go uses the first entry.
 */
import { onMounted, shallowRef } from 'vue'
import { dispatch } from '@/app/actions'
import { usePage } from '@/kit/pages'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import type { TreeEvent } from '@/model/moving'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { rootOf } from '../containers/eventContext'

const { DC, uiService } = $utils

/** The tree of the project in which an event stands, and going from there to another event of it. */
export function useProjectTree(event: DEvent, startAt: (tree: TreeEvent) => TreeEvent | undefined) {
  const sender = usePage()
  const root = rootOf(event) as DEvent
  const tree = shallowRef<TreeEvent>()
  const chosen = shallowRef<TreeEvent[]>([])

  onMounted(async () => {
    showLoading('加载中...')
    try {
      const { result } = await dispatch('apps/durationevent/getEventsTreeItemList', { object: { idCode: root.idCode } })
      const start = startAt(result)
      // startAt sees the reply itself, before the title is put in. When it finds nothing, the
      // choice stays empty and go asks for one.
      chosen.value = start ? [start] : []
      // A shallowRef reacts to replacement only, so later edits inside the tree wouldn't show by
      // themselves.
      tree.value = { ...result, title: root.title }
      hideLoading()
    } catch (error) {
      hideLoading()
      showFailure(error)
    }
  })

  /** Its page takes the place of this one. */
  async function open({ idCode, classCodes }: Pick<DEvent, 'idCode' | 'classCodes'>) {
    try {
      await uiService.enterField(
        { group: DC.GroupSovv.detailPage_redirect },
        { sender, object: { idCode, classCodes } },
      )
    } catch (error) {
      showFailure(error)
    }
  }
  const go = () => (chosen.value[0] ? open(chosen.value[0]) : toast('请选择要前往的事项'))

  return { root, tree, chosen, open, go }
}
