import { computed, ref, shallowRef } from 'vue'
import { queryRows } from '@/components/lists/queryRows'
import { PAGE_SIZE } from '@/components/lists/usePagedList'
import { actionSheet } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import { getProjectEvents } from '@/model/eventLists'
import { isClass } from '@/model/objects'
import { queryProjectGroups, type TagGroup } from '@/model/tags'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { useEventCards } from './useEventCards'

const states = [
  { name: '未完成', states: [0], without: EventClass.Finished },
  { name: '已完成', states: [1], without: EventClass.Unfinished },
  { name: '全部', states: [0, 1] },
]

/** The events of a project as the user wants to see them. Each other wish begins the list anew. */
export function useProjectEvents(project: { idCode: string }) {
  const isNewestFirst = ref(true)
  const state = ref(states[0]!)
  const tags = ref<string[]>([])

  /** Finished or reopened on its own page, an event stays here, while all later ones have moved up in the server's list. */
  function goneBefore() {
    const { without } = state.value
    return without ? cards.rows.value.filter(event => isClass(event, without)).length : 0
  }

  const cards: ReturnType<typeof useEventCards> = useEventCards(async from => {
    const vars = {
      object: { idCode: project.idCode },
      from: from && from - goneBefore(),
      size: PAGE_SIZE,
      tags: tags.value,
      createOrder: isNewestFirst.value ? -1 : 1,
      states: state.value.states,
    }
    return (await $utils.uiService.executeBffAction(getProjectEvents, { vars })).result
  })

  const groups = shallowRef<TagGroup[]>([])
  async function loadGroups() {
    try {
      groups.value = await queryRows(queryProjectGroups, { idCode: project.idCode })
    } catch (error) {
      showFailure(error, '请稍后再试')
    }
  }
  void cards.reload()
  void loadGroups()

  /** Those that another filter has let through stand there no longer. */
  function filter() {
    cards.show([])
    return cards.reload()
  }

  return {
    ...cards,
    isNewestFirst,
    stateName: computed(() => state.value.name),
    tags,
    groups,
    turnOrder() {
      isNewestFirst.value = !isNewestFirst.value
      return cards.reload()
    },
    async chooseState() {
      const chosen = states[await actionSheet({ items: states.map(({ name }) => name), color: '#008AFF' })]
      if (!chosen || chosen === state.value) return
      state.value = chosen
      await filter()
    },
    chooseTags(chosen: string[]) {
      tags.value = chosen
      return filter()
    },
  }
}
