import { watch, type Ref } from 'vue'
import { usePagedList } from './usePagedList'

/**
 * A list in which the user searches once he has typed a text; an emptied field brings all rows back. Further pages
 * belong to the text that was searched for, whatever is typed meanwhile.
 */
export function useSearchedList<Row extends { idCode: string }>(
  text: Ref<string>,
  load: (from: number, searched: string) => Promise<Row[]>,
  size?: number,
) {
  let searched = ''
  const list = usePagedList(from => load(from, searched), size)

  function search() {
    // without an answer, more of the old rows would be asked for by the new text
    if (text.value !== searched) list.show([])
    searched = text.value
    return list.reload()
  }
  watch(text, typed => typed || search())

  return { ...list, reload: search }
}
