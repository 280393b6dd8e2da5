import { computed, ref, watch } from 'vue'
import { queryRows } from '@/components/lists/queryRows'
import { usePagedList } from '@/components/lists/usePagedList'
import { today } from '@/kit/today'
import { todoFinished, todoUnfinished, type AuxEvent } from '@/model/home'
import { $utils } from '@/services'
import { silently } from '@/services/gateway'

export const todoTabs = ['未完成', '已完成']

/** Those that are open come by themselves as one reads on, so each time there are more than the usual few. */
const OPEN_ROWS = 50

/** The open to-dos stand in groups; the finished ones come page by page. */
export function useTodoList(only?: string) {
  const subjectIdCode = $utils.DC.getSubject().idCode
  const chosen = ref(0)

  const toRow = (event: AuxEvent, group = '') => ({ ...event, group })
  const lists = [
    usePagedList(async (offset, count) => {
      const groups = await queryRows(todoUnfinished, { subjectIdCode, offset, count, group: only })
      return groups.flatMap(({ title, list }) => list.map(event => toRow(event, title)))
    }, OPEN_ROWS),
    usePagedList(async (offset, count) => {
      const events = await queryRows(todoFinished, { subjectIdCode, offset, count })
      return events.map(event => toRow(event))
    }),
  ]
  const list = computed(() => lists[chosen.value]!)

  const groups = computed(() => {
    const { value: rows } = list.value.rows
    let above = 0
    return [...new Set(rows.map(({ group }) => group))].map(title => {
      const own = rows.filter(({ group }) => group === title)
      above += own.length
      return { title, rows: own, above: above - own.length }
    })
  })

  const reload = () => list.value.refresh()
  function choose(index: number) {
    if (index === chosen.value) return
    chosen.value = index
    void reload()
  }
  void reload()
  // what was due today is late by now
  watch(today, () => silently(reload))

  return { chosen, list, groups, reload, choose }
}
