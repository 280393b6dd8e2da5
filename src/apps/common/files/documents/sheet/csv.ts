import type { Sheet } from './sheets'

/** How many signs a cell takes from `at` on, and what it says. */
function cellAt(text: string, at: number, between: string): [text: string, end: number] {
  let said = ''
  while (text[at] === '"') {
    const end = text.indexOf('"', at + 1)
    // a quote that nobody closed is one of its letters
    if (end < 0) break
    said += text.slice(at + 1, end)
    at = end + 1
    // two of them stand for one
    if (text[at] === '"') said += '"'
  }
  let end = at
  while (end < text.length && text[end] !== between && text[end] !== '\n') end++
  return [said + text.slice(at, end).replace(/\r$/, ''), end]
}

/** Its cells as they were written: whoever sent 000001 means it. */
export function readCsv(text: string): Sheet[] {
  const [named = '', told] = /^sep=(.)\r?\n/i.exec(text) ?? []
  const first = text
    .slice(named.length)
    .split('\n', 1)[0]!
    .replace(/"[^"]*"/g, '')
  const countOf = (sign: string) => first.split(sign).length
  const between = told ?? [',', '\t', ';'].reduce((best, sign) => (countOf(sign) > countOf(best) ? sign : best))
  const texts: string[][] = []
  for (let at = named.length; at < text.length; at++) {
    const row: string[] = []
    texts.push(row)
    for (; ; at++) {
      const [cell, end] = cellAt(text, at, between)
      row.push(cell)
      at = end
      if (text[at] !== between) break
    }
  }
  return [{ name: '', texts, kinds: [], heights: {}, merged: [], overlays: [] }]
}
