import { onMounted, shallowRef } from 'vue'
import { underMark } from '@/components/page/underMark'
import { usePage } from '@/kit/pages'
import { toast } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import type { TreeEvent } from '@/model/moving'
import { $utils } from '@/services'
import { isRefusal, showFailure } from '@/services/failure'
import type { Reply } from '@/services/reply'
import { rootOf } from '@/event/eventContext'
import { levelsOf } from './levels'

const { DC, uiService } = $utils
const { openTo, loadLevel } = levelsOf('getEventsTreeItemList')

/** The tree of the project in which an event stands. `read` sees it before it is shown. */
export function useOwnTree(
  event: DEvent,
  load: (object: { idCode: string }) => Promise<Reply<TreeEvent>>,
  read?: (tree: TreeEvent) => void,
) {
  const root = shallowRef(rootOf(event) as DEvent)
  const tree = shallowRef<TreeEvent>()
  onMounted(() =>
    underMark(async () => {
      const { result } = await load({ idCode: root.value.idCode }).catch(error => {
        if (!isRefusal(error) || root.value.idCode === event.idCode) throw error
        // whoever belongs to a task alone goes about in that
        root.value = event
        return load({ idCode: event.idCode })
      })
      read?.(result)
      tree.value = { ...result, title: root.value.title }
    }, '加载中...'),
  )
  return { root, tree }
}

/** The same, for going from there to another event of it; `here` is the one whose page the user leaves by it. */
export function useProjectTree(event: DEvent, startAt: (tree: TreeEvent) => TreeEvent | undefined, here?: DEvent) {
  const sender = usePage()
  const chosen = shallowRef<TreeEvent[]>([])
  const { root, tree } = useOwnTree(
    event,
    object => openTo(event.idCode, object),
    loaded => {
      const start = startAt(loaded)
      chosen.value = start ? [start] : []
    },
  )

  /** Its page takes the place of this one. */
  async function open(wanted?: Pick<DEvent, 'idCode' | 'classCodes'>) {
    if (!wanted || wanted.idCode === here?.idCode) return toast('请选择要前往的事项')
    const { idCode, classCodes } = wanted
    try {
      await uiService.enterField(
        { group: DC.GroupSovv.detailPage_redirect },
        { sender, object: { idCode, classCodes } },
      )
    } catch (error) {
      showFailure(error)
    }
  }
  const go = () => open(chosen.value[0])

  return { root, tree, chosen, loadLevel, open, go }
}
