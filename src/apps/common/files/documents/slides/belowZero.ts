import { attributeOf, cache, isBar, valuesOf } from './chartParts'

/** Stands in the first name of a chart that was lifted, before how far and how far apart the marks of its axis are. */
const LIFTED = '\ufdd2'

/** Whether a chart has only lines, or only standing bars, with names below them, and not all of it lies below zero. */
export const isLiftable = (xml: string) => {
  const kind = (xml.match(/<c:\w+Chart>/g) ?? []).join()
  const isStanding = kind === '<c:barChart>' && xml.includes('<c:barDir val="col"')
  return (
    (isStanding || kind === '<c:lineChart>') &&
    !/"(percentS|s)tacked"/.test(xml) &&
    /<c:cat>.*<c:val>.*<c:v>\d/s.test(xml)
  )
}

/** How far apart the drawer puts the marks of an axis that begins at zero. */
function stepOf(most: number): number {
  const rough = most / 5
  const size = 10 ** Math.floor(Math.log10(rough))
  const share = rough / size
  return size * (share <= 1.5 ? 1 : share <= 3 ? 2 : share <= 7 ? 5 : 10)
}

/** The drawer begins at zero: so a chart with less is lifted until it is drawn. */
export function liftChart(xml: string): string {
  const all = (xml.match(/<c:ser>.*?<\/c:ser>/gs) ?? []).map(valuesOf)
  const [least, most] = [Math.min(0, ...all.flat()), Math.max(0, ...all.flat())]
  let step = stepOf(most - least)
  let lift = 0
  for (let tries = 0; tries < 9; tries++) {
    lift = Math.ceil(-least / step) * step
    const needed = stepOf(most + lift)
    if (needed === step) break
    step = needed
  }
  let at = 0
  return xml
    .replace(/<c:val>.*?<\/c:val>/gs, () => {
      return `<c:val><c:numRef>${cache(
        'num',
        all[at++]!.map(value => value + lift),
      )}</c:numRef></c:val>`
    })
    .replace(/(<c:cat>.*?<c:pt idx="0"[^>]*>\s*<c:v>[^<]*)/gs, `$1${LIFTED}${lift},${step}`)
}

/** Lets a drawn chart down again: its bars begin at zero, and its axis tells the real values. */
export function lowerChart(chart: string): string {
  const [mark, lift, step] = new RegExp(`${LIFTED}([^,<]+),([^<\\s]+)`).exec(chart) ?? []
  if (!mark) return chart
  let zero = 0
  let at = 0
  const marked = chart.replace(mark, '').replace(/(<text [^>]*text-anchor="end"[^>]*>)[^<]*/g, (_, tag: string) => {
    const value = Number((at++ * Number(step) - Number(lift)).toPrecision(10))
    if (!value) zero = attributeOf(tag, 'y') - 4
    return tag + value
  })
  const [axis = ''] = /<line [^>]*\/>/.exec(marked) ?? []
  const line = `<line x1="${attributeOf(axis, 'x1')}" x2="${attributeOf(axis, 'x2')}" y1="${zero}" y2="${zero}" stroke="#8C8C8C"/>`
  return marked
    .replace(/<rect [^>]*\/>/g, tag => {
      if (!isBar(tag)) return tag
      const top = attributeOf(tag, 'y')
      return tag
        .replace(/ y="[^"]*"/, ` y="${Math.min(top, zero)}"`)
        .replace(/ height="[^"]*"/, ` height="${Math.abs(zero - top).toFixed(2)}"`)
    })
    .replace(axis, axis + line)
}
