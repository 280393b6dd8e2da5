import { liftRow, scrollerOf } from './liftRow'

const HOLD_MS = 500
/** A finger that moves farther before the row is lifted scrolls the page. */
const SLACK = 10

interface Options {
  isOff(): boolean
  /** brings the rows around one that is held, by its place among the list's elements; false when they are there */
  bringAround(place: number): Promise<boolean>
  /** felt when the row is lifted, at each new place and at the end */
  feedback(): void
  dropped(from: number, to: number): void
}

const isTyping = (list: HTMLElement) => !!list.querySelector('input:focus, textarea:focus, [contenteditable]:focus')

/**
 * A finger held on a row of the list lifts it, and letting go tells its new place. Returns what ends a running drag
 * without a change.
 */
export function dragSort(list: HTMLElement, { isOff, bringAround, feedback, dropped }: Options) {
  let held: ReturnType<typeof liftRow> | undefined
  let press: { timer: ReturnType<typeof setTimeout>; listening: AbortController } | undefined

  function end() {
    clearTimeout(press?.timer)
    press?.listening.abort()
    held?.release()
    press = held = undefined
  }

  function drop() {
    if (!held) return end()
    const [from, landing] = [held.from(), held.landing()]
    end()
    feedback()
    // letting go of a lifted row is no tap on it
    const swallow = (click: Event) => click.stopPropagation()
    document.addEventListener('click', swallow, true)
    setTimeout(() => document.removeEventListener('click', swallow, true))
    if (landing !== from) dropped(from, landing)
  }

  function start({ target, clientX, clientY, pointerId, isPrimary, button }: PointerEvent) {
    const row = [...list.children].find(each => each.contains(target as Node)) as HTMLElement | undefined
    if (!row || !isPrimary || button || isOff() || isTyping(list)) return
    end()
    const listening = new AbortController()
    const { signal } = listening
    const timer = setTimeout(async () => {
      const { top } = row.getBoundingClientRect()
      await bringAround([...list.children].indexOf(row))
      if (signal.aborted) return
      // it stays under the finger
      scrollerOf(list).scrollTop += row.getBoundingClientRect().top - top
      const lifted = liftRow(list, row, clientY, async () => {
        feedback()
        if ((await bringAround(lifted.landing())) && held === lifted) lifted.countAgain()
      })
      held = lifted
      feedback()
    }, HOLD_MS)
    press = { timer, listening }
    const moved = (now: PointerEvent) => {
      if (held) held.move(now.clientY)
      else if (Math.hypot(now.clientX - clientX, now.clientY - clientY) > SLACK) end()
    }
    /** Another finger may lie beside the one that holds the row. */
    const follow = (type: 'pointermove' | 'pointerup' | 'pointercancel', heed: (now: PointerEvent) => void) =>
      document.addEventListener(type, now => now.pointerId === pointerId && heed(now), { signal })
    follow('pointermove', moved)
    follow('pointerup', drop)
    follow('pointercancel', end)
  }

  list.addEventListener('pointerdown', start)
  // Neither the page nor its pull mark follows the finger that holds a row. Some browsers heed only listeners that
  // were there before the touch.
  for (const name of ['touchmove', 'contextmenu', 'selectstart', 'dragstart'])
    list.addEventListener(
      name,
      event => {
        if (!held) return
        event.preventDefault()
        event.stopPropagation()
      },
      { passive: false },
    )
  return end
}
