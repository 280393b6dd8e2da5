import { ref, shallowRef } from 'vue'
import { queryRows } from '@/components/lists/queryRows'
import { PAGE_SIZE, usePagedList } from '@/components/lists/usePagedList'
import { underMark } from '@/components/page/underMark'
import { onLoad } from '@/kit/pages'
import { toast } from '@/kit/voices'
import type { ListEvent } from '@/model/home'
import { unfinishedProjects, type TreeEvent } from '@/model/moving'
import { $utils } from '@/services'
import type { useDialog } from '@/services/dialogs'
import { levelsOf } from './levels'

const { DC } = $utils

interface Choice {
  /** closes the dialog */
  answer: ReturnType<typeof useDialog<object, true>>['answer']
  load: Parameters<typeof levelsOf>[0]
  /** why a project can't be chosen */
  refuseProject?(project: ListEvent): string | undefined
  /** why nothing can be done with what is chosen in its tree */
  refuseChoice(): string | undefined
  clear(): void
}

/** Three steps to a place: the project, what is wanted in its tree, and the question whether it is right. */
export function usePlaceSteps({ answer, load, refuseProject, refuseChoice, clear }: Choice) {
  const { openTo, loadLevel } = levelsOf(load)
  const step = ref(1)
  const project = shallowRef<ListEvent>()
  const tree = shallowRef<TreeEvent>()
  const projects = usePagedList(from =>
    queryRows(unfinishedProjects, { idCode: DC.getSubject().idCode, from, size: PAGE_SIZE }),
  )
  onLoad(projects.reload)

  function choose(row: ListEvent) {
    const reason = refuseProject?.(row)
    if (reason) return toast(reason)
    project.value = row
    tree.value = undefined
    clear()
    return underMark(async () => {
      const { result } = await openTo(row.idCode)
      tree.value = { ...result, title: row.title }
      step.value = 2
    }, '加载中...')
  }

  const refused = { 1: () => undefined, 2: () => (project.value ? undefined : '请选择项目'), 3: refuseChoice }
  function go(next: 1 | 2 | 3) {
    const reason = refused[next]()
    if (reason) toast(reason)
    else step.value = next
  }

  /** The dialog closes with what it was opened for, and stays when that is refused. */
  const finish = (act: () => Promise<unknown>) =>
    underMark(async () => {
      await act()
      await answer(true)
      toast('操作成功')
    }, '加载中...')

  return { step, projects, tree, loadLevel, choose, go, finish }
}
export type PlaceSteps = ReturnType<typeof usePlaceSteps>
