import { nextTick, watch, type Ref } from 'vue'
import { useEndScroll } from '@/components/lists/useEndScroll'
import type { Message } from '@/model/messages'
import { getBeingId } from '@/model/objects'

type Part = Readonly<Ref<HTMLElement | null>>

/** Keeps what the reader looks at in its place, whatever is added above, below or by a picture that arrives late. */
export function useRoomScroll(area: Part, content: Part, messages: Readonly<Ref<Message[]>>) {
  const { leaveEnd, ...end } = useEndScroll(area, content)

  // measured as they are put in: he may scroll, and others write, while they are on their way
  watch(messages, async () => {
    if (!area.value || end.isAtEnd()) return
    const { top } = area.value.getBoundingClientRect()
    // a time that stands over it goes when the message before has the same
    const bottomOf = (row: Element) => row.getBoundingClientRect().bottom
    const seen = [...(content.value?.children ?? [])].find(row => bottomOf(row) > top)
    const before = seen && bottomOf(seen)
    await nextTick()
    if (before !== undefined && seen?.isConnected) area.value?.scrollBy(0, bottomOf(seen) - before)
  })

  async function show(message: Pick<Message, 'idCode'>) {
    leaveEnd()
    await nextTick()
    content.value?.querySelector(`#F${CSS.escape(getBeingId(message))}`)?.scrollIntoView({ block: 'center' })
  }
  return { ...end, show }
}
