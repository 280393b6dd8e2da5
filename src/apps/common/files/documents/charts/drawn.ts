import { widthOf } from '../letters'

export const LETTERS = 14
export const svg = (name: string, attributes: Record<string, string | number>, ...inside: (Element | string)[]) => {
  const made = document.createElementNS('http://www.w3.org/2000/svg', name)
  for (const [key, given] of Object.entries(attributes)) made.setAttribute(key, String(given))
  made.append(...inside)
  return made
}
export const words = (x: number, y: number, anchor: 'start' | 'middle' | 'end', text: string, more = {}) =>
  svg('text', { x, y, 'text-anchor': anchor, 'font-size': LETTERS, fill: '#404040', ...more }, text)

/** As much of a name as there is room for. */
export function shortened(name: string, room: number): string {
  if (widthOf(name) <= room) return name
  let length = name.length
  while (length > 1 && widthOf(name.slice(0, length)) + LETTERS > room) length--
  return `${name.slice(0, length)}…`
}

interface Bounds {
  min?: number
  max?: number
}
/** Round steps that hold all values, and zero if nobody said otherwise. */
export function scaleOf(given: number[], { min, max }: Bounds = {}) {
  const values = given.filter(Number.isFinite)
  const [least, most] = [min ?? Math.min(0, ...values), max ?? Math.max(0, ...values)]
  const rough = (most - least || 1) / 5
  const size = 10 ** Math.floor(Math.log10(rough))
  const step = size * [1, 2, 5, 10].find(one => one * size >= rough)!
  const [from, to] = [min ?? Math.floor(least / step) * step, max ?? (Math.ceil(most / step) * step || step)]
  const marks = Array.from({ length: Math.floor((to - from) / step + 1.001) }, (_, at) => from + at * step)
  return { marks, part: (value: number) => Math.min(1, Math.max(0, (value - from) / (to - from))) }
}
