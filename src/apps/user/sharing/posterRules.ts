import type { FontStyle, SharePoster } from '@/model/shares'
import { signsOf } from '@/model/signs'

const TOP = 40
const SMALLEST = 10

/** A text stands on its anchor and grows upwards from there, but not above the top. */
export function linesAt(anchor: number, text: string, { fontSize }: FontStyle) {
  const lines = text.split('\n')
  const first = Math.max(anchor - (lines.length - 1) * fontSize, TOP)
  return lines.map((line, n) => ({ line, y: first + n * fontSize }))
}

/** What goes to the next line with a sign: the Latin word in which it stands, or whatever a comma or bracket ends. */
function takenAlong(line: string, sign: string) {
  if (/\w/.test(sign)) return /\w*$/.exec(line)![0]
  return /[\p{Pe}\p{Pf}\p{Po}]/u.test(sign) ? /(\w+|.)\p{P}*$/u.exec(line)![0] : ''
}

/** Breaks a line where it gets too wide. */
function wrapped(text: string, fits: (line: string) => boolean) {
  const lines: string[] = []
  let line = ''
  for (const sign of signsOf(text)) {
    if (line && !fits(line + sign)) {
      const word = takenAlong(line, sign)
      const left = word.length < line.length ? word : ''
      lines.push(line.slice(0, line.length - left.length).trimEnd())
      line = left
    }
    line += sign
  }
  return [...lines, line]
}

/** Where a text may stand: from `top` to `bottom`, its last line on the anchor if it can. */
interface Place {
  anchor: number
  width: number
  top: number
  bottom: number
}

/** As many lines as have room, the last of which says that there was more. */
function cut(lines: string[], fits: (line: string) => boolean, isInside: (lines: string[]) => boolean) {
  const kept = lines.slice(0, -1)
  while (kept.length > 1 && !isInside(kept)) kept.pop()
  const last = signsOf(kept.pop() ?? '')
  while (last.length && !fits(`${last.join('')}…`)) last.pop()
  return [...kept, `${last.join('').trimEnd()}…`]
}

/**
 * A long text goes on in the next line, and gets smaller only when its lines would leave their place. Of the smallest it
 * loses its end.
 */
export function fitted(text: string, font: FontStyle, place: Place, widthOf: (line: string, size: number) => number) {
  for (let { fontSize } = font; ; fontSize--) {
    const fits = (line: string) => widthOf(line, fontSize) <= place.width
    const written = text.split('\n').flatMap(line => wrapped(line, fits))
    const placed = (rows: string[]) => linesAt(place.anchor, rows.join('\n'), { ...font, fontSize })
    const isInside = (rows: string[]) => {
      const lines = placed(rows)
      return lines[0]!.y - fontSize >= place.top && lines.at(-1)!.y <= place.bottom
    }
    if (isInside(written)) return { fontSize, lines: placed(written) }
    if (fontSize <= SMALLEST) return { fontSize, lines: placed(cut(written, fits, isInside)) }
  }
}

const plain: SharePoster['settings'] = {
  backgroundColor: '#7ACBDC',
  title: { color: 'white', fontSize: 32 },
  remark: { color: 'white', fontSize: 24 },
  showLogo: false,
}
export const settingsOf = ({ settings }: Partial<SharePoster>): SharePoster['settings'] => ({ ...plain, ...settings })

/** Undefined when it can't be smaller. */
export const smaller = ({ fontSize }: FontStyle) => (fontSize > SMALLEST ? fontSize - 1 : undefined)

/** Of two lines through and under a text only one is kept. */
export function decorationOf(isStruck: boolean, isUnderlined: boolean) {
  if (isStruck) return 'line-through'
  return isUnderlined ? 'underline' : ''
}
