import type { Region } from '@/kit/pictures'

export interface Size {
  width: number
  height: number
}

/** Where a picture lies under the cut frame: its middle from the frame's, and screen pixels for each of its own. */
export interface Placing {
  x: number
  y: number
  scale: number
}

/** The side of the cut frame on the screen. */
export const FRAME = 200
/** Against the size at which as much of the picture is seen as fits. */
const LARGEST = 2.5

const within = (value: number, limit: number) => Math.min(limit, Math.max(-limit, value))

/** How small and how large a picture may be drawn: it always fills the frame. */
function limits(picture: Size, area: Size) {
  const smallest = FRAME / Math.min(picture.width, picture.height)
  const whole = Math.max(smallest, Math.min(area.width / picture.width, area.height / picture.height))
  return { whole, smallest, largest: whole * LARGEST }
}

/** A square was mostly cut out before, so it begins as the frame's whole content. */
export function placed(picture: Size, area: Size): Placing {
  const { smallest, whole } = limits(picture, area)
  return { x: 0, y: 0, scale: picture.width === picture.height ? smallest : whole }
}

/** Follows the fingers: their middle went from one point to another, and their distance grew by a factor. */
export function dragged(
  { x, y, scale }: Placing,
  picture: Size,
  area: Size,
  { from, to, factor = 1 }: { from: { x: number; y: number }; to: { x: number; y: number }; factor?: number },
): Placing {
  const { smallest, largest } = limits(picture, area)
  const next = Math.min(largest, Math.max(smallest, scale * factor))
  // the point of the picture under the fingers stays under them
  const grown = next / scale
  const room = (side: number) => Math.max(0, (side * next - FRAME) / 2)
  return {
    x: within(to.x - (from.x - x) * grown, room(picture.width)),
    y: within(to.y - (from.y - y) * grown, room(picture.height)),
    scale: next,
  }
}

/** The part of the picture inside the frame. */
export function cutOut(picture: Size, { x, y, scale }: Placing): Region {
  const side = FRAME / scale
  return {
    left: picture.width / 2 - x / scale - side / 2,
    top: picture.height / 2 - y / scale - side / 2,
    width: side,
    height: side,
  }
}
