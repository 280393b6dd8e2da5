import { nextTick, onBeforeUnmount, onMounted, type Ref } from 'vue'
import type { Message } from '@/model/messages'
import { getBeingId } from '@/model/objects'

/** so near its end, the reader follows what is new */
const NEAR = 60

/** Keeps what the reader looks at in its place, whatever is added above, below or by a picture that arrives late. */
export function useRoomScroll(area: Readonly<Ref<HTMLElement | null>>, content: Readonly<Ref<HTMLElement | null>>) {
  let atEnd = true
  let lastTop = 0
  const toEnd = () => {
    atEnd = true
    area.value?.scrollTo({ top: area.value.scrollHeight })
  }
  function onScroll() {
    // a list that scrolls on while its room closes reports once more
    if (!area.value) return { isAtTop: false, isAtEnd: atEnd }
    const { scrollTop, scrollHeight, clientHeight } = area.value
    const isNear = scrollHeight - scrollTop - clientHeight < NEAR
    // only the reader leaves the end: a message that has come meanwhile must not
    if (isNear || scrollTop < lastTop) atEnd = isNear
    lastTop = scrollTop
    return { isAtTop: scrollTop < NEAR, isAtEnd: atEnd }
  }

  /** Runs a change that may add something above. */
  async function keepPlace(change: () => Promise<unknown>) {
    const { scrollHeight = 0, scrollTop = 0 } = area.value ?? {}
    const before = scrollHeight - scrollTop
    await change()
    await nextTick()
    if (area.value) area.value.scrollTop = area.value.scrollHeight - before
  }

  async function show(message: Pick<Message, 'idCode'>) {
    atEnd = false
    await nextTick()
    content.value?.querySelector(`#F${CSS.escape(getBeingId(message))}`)?.scrollIntoView({ block: 'center' })
  }

  // the keyboard, a longer text field and late pictures all change what fits
  const sizes = new ResizeObserver(() => atEnd && toEnd())
  onMounted(() => [area, content].forEach(({ value }) => value && sizes.observe(value)))
  onBeforeUnmount(() => sizes.disconnect())

  return { onScroll, keepPlace, show, toEnd, isAtEnd: () => atEnd }
}
