import type { FontStyle, SharePoster } from '@/model/shares'

const TOP = 40
const SMALLEST = 10

/** A text stands on its anchor and grows upwards from there, but not above the top. */
export function linesAt(anchor: number, text: string, { fontSize }: FontStyle) {
  const lines = text.split('\n')
  const first = Math.max(anchor - (lines.length - 1) * fontSize, TOP)
  return lines.map((line, n) => ({ line, y: first + n * fontSize }))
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
