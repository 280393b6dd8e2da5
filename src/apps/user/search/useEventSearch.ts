import { ref } from 'vue'
import { dispatch } from '@/apps/actions'
import { queryRows } from '@/components/lists/queryRows'
import { usePagedList } from '@/components/lists/usePagedList'
import { searchEvents, type FoundEvent } from '@/model/home'
import { $utils } from '@/services'
import { $securityUtils } from '@/services/security'

type Mode = 'latestRead' | 'search' | 'latestModified'

/** The events that the user looked at last, those that a text finds, or those that changed last. */
export function useEventSearch() {
  const subjectIdCode = $utils.DC.getSubject().idCode
  const mode = ref<Mode>('latestRead')
  let asked = ''

  const list = usePagedList<FoundEvent>(offset =>
    queryRows(searchEvents, { searchText: $securityUtils.sanitizeSQL(asked), subjectIdCode, offset }),
  )

  async function showRecent() {
    mode.value = 'latestRead'
    list.show([])
    const recent = await dispatch('apps/durationevent/getRecentDEvents')
    if (mode.value === 'latestRead') list.show((recent ?? []).map(event => ({ ...event })))
  }

  /** The next pages go on with the same text, whatever is typed meanwhile. */
  function ask(by: Mode, text: string) {
    if (by !== mode.value || text !== asked) list.show([])
    mode.value = by
    asked = text
    return list.reload()
  }

  return {
    mode,
    list,
    showRecent,
    search: (text: string) => ask('search', text),
    showChanged: () => ask('latestModified', ''),
    /** One of them has changed while its page was open. */
    refresh: () => (mode.value === 'latestRead' ? showRecent() : list.refresh()),
  }
}
