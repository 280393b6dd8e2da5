/** A neighbour gives way once the lifted row has passed this share of it, and comes back at the smaller one. */
const GIVES_WAY = 0.6
const COMES_BACK = 0.4
/** The list scrolls while the lifted row's middle is this near to an edge, as a share of what is visible. */
const EDGE = 0.2

export interface Lift {
  /** of all rows, in the order before the drag */
  heights: number[]
  from: number
  /** where the row would land until now */
  landing: number
}

/** Where the lifted row lands when it has been moved by `distance` px; between the two shares it stays where it was. */
export function landingPlace({ heights, from, landing }: Lift, distance: number) {
  const step = distance < 0 ? -1 : 1
  let place = from
  let left = Math.abs(distance)
  for (let next = from + step; next in heights; next += step) {
    const height = heights[next]!
    const gaveWay = (landing - next) * step >= 0
    if (gaveWay ? left <= height * COMES_BACK : left < height * GIVES_WAY) break
    place = next
    left -= height
  }
  return place
}

/** How far each row stands from its old place while the lifted one would land at `landing`. */
export function rowShifts({ heights, from, landing }: Lift) {
  const [first, last] = from < landing ? [from + 1, landing] : [landing, from - 1]
  const shift = from < landing ? -heights[from]! : heights[from]!
  return heights.map((_, index) => (index >= first && index <= last ? shift : 0))
}

/** -1 scrolls up, 1 down. `middle` is the lifted row's, measured from the top of the visible part. */
export function edgeScroll(middle: number, visible: number) {
  if (middle < visible * EDGE) return -1
  return middle > visible * (1 - EDGE) ? 1 : 0
}

export function moveRow<Row>(rows: readonly Row[], from: number, to: number): Row[] {
  const moved = [...rows]
  moved.splice(to, 0, ...moved.splice(from, 1))
  return moved
}
