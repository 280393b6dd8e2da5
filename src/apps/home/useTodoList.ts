import { computed, ref } from 'vue'
import { queryRows } from '@/components/lists/queryRows'
import { usePagedList } from '@/components/lists/usePagedList'
import { todoFinished, todoUnfinished, type AuxEvent } from '@/model/home'
import { $utils } from '@/services'

export const todoTabs = ['未完成', '已完成']

/** The open to-dos come at once, in groups; the finished ones page by page. */
export function useTodoList(only?: string) {
  const subjectIdCode = $utils.DC.getSubject().idCode
  const chosen = ref(0)

  const toRow = (event: AuxEvent, group = '') => ({ ...event, group })
  const lists = [
    usePagedList(async () => {
      const groups = await queryRows(todoUnfinished, { subjectIdCode })
      return groups.flatMap(({ title, list }) => list.map(event => toRow(event, title)))
    }, Infinity),
    usePagedList(async offset => {
      const events = await queryRows(todoFinished, { subjectIdCode, offset })
      return events.map(event => toRow(event))
    }),
  ]
  const list = computed(() => lists[chosen.value]!)

  const groups = computed(() => {
    const { value: rows } = list.value.rows
    const titles = [...new Set(rows.map(({ group }) => group))].filter(title => !only || title === only)
    return titles.map(title => ({ title, rows: rows.filter(({ group }) => group === title) }))
  })

  const reload = () => list.value.reload()
  function choose(index: number) {
    if (index === chosen.value) return
    chosen.value = index
    void reload()
  }
  void reload()

  return { chosen, list, groups, reload, choose }
}
