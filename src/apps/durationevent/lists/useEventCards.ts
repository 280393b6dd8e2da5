import { reactive, ref } from 'vue'
import { usePagedList } from '@/components/lists/usePagedList'
import type { DEvent } from '@/model/events'

/** Events as cards, of which the user is at one. Each card keeps its event up to date itself. */
export function useEventCards(load: (from: number) => Promise<DEvent[]>) {
  const focusId = ref('')
  /** A card that stands goes on with the record that it has, so that record gets what is new. */
  const list: ReturnType<typeof usePagedList<DEvent>> = usePagedList(async from => {
    const events = await load(from)
    const known = new Map(list.rows.value.map(event => [event.idCode, event]))
    return events.map(event => Object.assign(known.get(event.idCode) ?? reactive({ idCode: '' }), event))
  })

  /** The next card takes the place of one that is gone, and with it the user's attention. */
  function remove({ idCode }: DEvent) {
    const at = list.rows.value.findIndex(event => event.idCode === idCode)
    if (at < 0) return
    list.drop({ idCode })
    const next = list.rows.value[at] ?? list.rows.value.at(-1)
    if (next) focusId.value = next.idCode
  }

  return { ...list, focusId, remove }
}
