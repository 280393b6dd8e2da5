import { nextTick, type Ref } from 'vue'
import { useEndScroll } from '@/components/lists/useEndScroll'
import type { Message } from '@/model/messages'
import { getBeingId } from '@/model/objects'

/** Keeps what the reader looks at in its place, whatever is added above, below or by a picture that arrives late. */
export function useRoomScroll(area: Readonly<Ref<HTMLElement | null>>, content: Readonly<Ref<HTMLElement | null>>) {
  const { leaveEnd, ...end } = useEndScroll(area, content)

  /** Runs a change that may add something above. */
  async function keepPlace(change: () => Promise<unknown>) {
    const { scrollHeight = 0, scrollTop = 0 } = area.value ?? {}
    const before = scrollHeight - scrollTop
    await change()
    await nextTick()
    if (area.value) area.value.scrollTop = area.value.scrollHeight - before
  }

  async function show(message: Pick<Message, 'idCode'>) {
    leaveEnd()
    await nextTick()
    content.value?.querySelector(`#F${CSS.escape(getBeingId(message))}`)?.scrollIntoView({ block: 'center' })
  }
  return { ...end, keepPlace, show }
}
