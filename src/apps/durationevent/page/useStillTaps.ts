import { nextTick, onMounted, type Ref } from 'vue'
import { scrollerOf } from '@/components/drag/liftRow'

const topOf = (element: Element) => element.getBoundingClientRect().top

/**
 * What gets the focus shows more, also above what was tapped. The function that is returned makes such a change, and what
 * was tapped stays under the finger, which may tap the next.
 */
export function useStillTaps(body: Readonly<Ref<HTMLElement | null>>) {
  /** The element and all around it: a mark that was tapped may have become another. */
  let tapped: HTMLElement[] = []
  const tap = (click: Event) => {
    const path = click.composedPath()
    tapped = path.slice(0, path.indexOf(click.currentTarget!)).filter(each => each instanceof HTMLElement)
  }
  onMounted(() => body.value?.addEventListener('click', tap, true))

  return async function holdStill(change: () => void) {
    const tops = new Map(tapped.map(each => [each, topOf(each)]))
    change()
    await nextTick()
    const place = tapped.find(each => each.getClientRects().length)
    if (place) scrollerOf(place).scrollTop += topOf(place) - (tops.get(place) ?? topOf(place))
  }
}
