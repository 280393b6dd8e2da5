/*
 * Narrows the general list filter to the two conditions of a task list, unfinished and only the
 * user's own. Both are read through `isSet` and changed through `choose`, so no copy of the choice
 * is kept here. One condition is enough for `isFiltered`.
 */
import { computed } from 'vue'
import { ContentClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { ONLY_SELF_FILTER, UNFINISHED_FILTER, type SubEventList } from '@/model/subEvents'
import type { Notice } from '../containers/useContentCard'
import { useListFilter } from '../listItems/useListFilter'

/** Which tasks of a list the user wants to see. */
export function useTaskFilter(list: () => SubEventList, event: () => DEvent | undefined, notice: Notice) {
  const { isSet, choose } = useListFilter(ContentClass.SubEventList, list, event, notice)
  const conditions = computed(() => ({
    unfinished: isSet(UNFINISHED_FILTER),
    onlySelf: isSet(ONLY_SELF_FILTER),
  }))
  return {
    conditions,
    isFiltered: computed(() => conditions.value.unfinished || conditions.value.onlySelf),
    choose,
  }
}
