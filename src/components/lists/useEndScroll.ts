import { onBeforeUnmount, onMounted, type Ref } from 'vue'

/** so near the end, the reader follows what is new */
const NEAR = 60
type Part = Readonly<Ref<HTMLElement | null>>

/** A talk shows its end, whatever comes in late, until its reader goes further up. */
export function useEndScroll(area: Part, content: Part) {
  let atEnd = true
  let lastTop = 0
  const toEnd = () => {
    atEnd = true
    area.value?.scrollTo({ top: area.value.scrollHeight })
  }
  function onScroll() {
    // a list that scrolls on while its page closes reports once more
    if (!area.value) return { isAtTop: false, isAtEnd: atEnd }
    const { scrollTop, scrollHeight, clientHeight } = area.value
    const isNear = scrollHeight - scrollTop - clientHeight < NEAR
    // only the reader leaves the end: a message that has come meanwhile must not
    if (isNear || scrollTop < lastTop) atEnd = isNear
    lastTop = scrollTop
    return { isAtTop: scrollTop < NEAR, isAtEnd: atEnd }
  }

  // the keyboard, a longer text field and late pictures all change what fits
  const sizes = new ResizeObserver(() => atEnd && toEnd())
  onMounted(() => [area, content].forEach(({ value }) => value && sizes.observe(value)))
  onBeforeUnmount(() => sizes.disconnect())

  return { onScroll, toEnd, leaveEnd: () => void (atEnd = false), isAtEnd: () => atEnd }
}
