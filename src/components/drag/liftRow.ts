import { edgeScroll, landingPlace, rowShifts, type Lift } from './dragRules'

const SCROLL_STEP = 8
/** A finger that holds still trembles by less. */
const TREMBLE = 10

/** What moves when the list scrolls: the list itself or the page around it. */
export function scrollerOf(list: HTMLElement): HTMLElement {
  let each: HTMLElement | null = list
  while (each && !(each.scrollHeight > each.clientHeight && /auto|scroll/.test(getComputedStyle(each).overflowY)))
    each = each.parentElement
  return each ?? document.documentElement
}

/** What stands for many rows is never passed: they come one by one before the held row is there. */
const heightOf = (row: HTMLElement) => (row.matches('.far-rows') ? Infinity : row.offsetHeight)

/** Takes a row out of its list, to follow the finger; the others make room. `stepped` hears of each new place. */
export function liftRow(list: HTMLElement, row: HTMLElement, startY: number, stepped: () => void) {
  let rows: HTMLElement[] = []
  let state: Lift = { heights: [], from: 0, landing: 0 }
  function count(landing: Element) {
    rows = [...list.children] as HTMLElement[]
    state = { heights: rows.map(heightOf), from: rows.indexOf(row), landing: rows.indexOf(landing as HTMLElement) }
  }
  count(row)
  const scroller = scrollerOf(list)
  const startTop = row.getBoundingClientRect().top
  let startScroll = scroller.scrollTop
  let y = startY
  let distance = 0
  let frame = 0

  function follow() {
    distance = y - startY + scroller.scrollTop - startScroll
    row.style.transform = `translateY(${distance}px)`
    const landing = landingPlace(state, distance)
    if (landing === state.landing) return
    state.landing = landing
    rowShifts(state).forEach((shift, index) => {
      if (index !== state.from) rows[index]!.style.transform = shift ? `translateY(${shift}px)` : ''
    })
    stepped()
  }

  function scroll() {
    frame = requestAnimationFrame(scroll)
    const { top, height } = row.getBoundingClientRect()
    const way = edgeScroll(top + height / 2 - scroller.getBoundingClientRect().top, scroller.clientHeight)
    // a row that was only lifted there stays, and at either end of the list there is nothing left to pass
    if ((y - startY) * way <= TREMBLE || !(state.landing + way in rows)) return
    scroller.scrollTop += way * SCROLL_STEP
    follow()
  }

  list.classList.add('drag-running')
  row.classList.add('drag-lifted')
  scroll()

  return {
    from: () => state.from,
    landing: () => state.landing,
    /** Other elements stand for the rows far from it. Whatever that moved, the row stays under the finger. */
    countAgain() {
      count(rows[state.landing]!)
      const moved = row.getBoundingClientRect().top - startTop - (y - startY)
      startScroll = y - startY + scroller.scrollTop - (distance - moved)
      follow()
    },
    move(to: number) {
      y = to
      follow()
    },
    /** All rows stand where the list has them. */
    release() {
      cancelAnimationFrame(frame)
      list.classList.remove('drag-running')
      row.classList.remove('drag-lifted')
      const before = row.getBoundingClientRect().top
      for (const { style } of rows) style.transform = ''
      // once the order is drawn, the row glides from the finger to its place
      requestAnimationFrame(() => {
        const way = before - row.getBoundingClientRect().top
        row.animate({ transform: [`translateY(${way}px)`, 'none'] }, { duration: 160, easing: 'ease-out' })
      })
    },
  }
}
