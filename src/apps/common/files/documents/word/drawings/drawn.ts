// What a text paper draws between and over its words, in pixels.

export interface Side {
  /** what it is measured from */
  from: string
  align?: string
  offset: number
}
/** Where a drawing lies: in its line, beside the text, in a place of its own between lines, or over them. */
export interface Place {
  flow: 'line' | 'beside' | 'between' | 'over'
  isBehind?: boolean
  x: Side
  y: Side
}
interface Stroke {
  color: string
  width: number
  isDashed?: boolean
}
/** A part of a drawing. */
export interface Piece {
  left: number
  top: number
  width: number
  height: number
  /** in degrees */
  turned?: number
  flip?: string
  picture?: { path: string; crop?: number[]; isPale?: boolean }
  /** as in office programs: rect, ellipse … */
  shape?: string
  /** how round its corners are */
  round?: number
  fill?: string
  stroke?: Stroke
  /** which ends are arrows */
  arrows?: { start: boolean; end: boolean }
  /** words in it, which were drawn elsewhere under this number */
  box?: number
  /** from the top: how far the words keep from each edge */
  insets?: number[]
  anchor?: string
  /** as high as its words need */
  isFitting?: boolean
  /** its words stay as they are when it is turned */
  isUpright?: boolean
  text?: string
  /** can't be drawn here, and is only named */
  unseen?: string
  /** where the part of a chart lies */
  chart?: string
}
export interface Drawn {
  /** a line across the page */
  isRule?: boolean
  width: number
  height: number
  place: Place
  pieces: Piece[]
}

export const IN_LINE: Place = { flow: 'line', x: { from: 'column', offset: 0 }, y: { from: 'paragraph', offset: 0 } }
/** What browsers can show. */
const SHOWN: Record<string, string> = {
  ...{ png: 'image/png', jpg: 'image/jpeg', jpeg: 'image/jpeg', jfif: 'image/jpeg', gif: 'image/gif' },
  ...{ bmp: 'image/bmp', webp: 'image/webp', svg: 'image/svg+xml' },
}
export const typeOf = (path: string) => SHOWN[path.slice(path.lastIndexOf('.') + 1).toLowerCase()]
