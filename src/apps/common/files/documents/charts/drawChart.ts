import { widthOf } from '../letters'
import { all, attribute, own } from '../office'
import { readTheme } from '../word/drawings/colors'
import { LETTERS, scaleOf, shortened, svg, words } from './drawn'
import { drawValues } from './drawValues'
import { colorsOf, kept, say, seriesOf, type Series } from './series'

/** A chart of any paper: its own part, the theme of its paper, and how large it is. */
export interface Chart {
  xml: string
  theme: string
  width: number
  height: number
  /** how large its letters are at least, in points */
  points?: number
}

const KINDS = /^(bar|line|area|pie|doughnut|scatter|radar)Chart$/
/** Too narrow for words. */
const NARROW = 0.05
/** What stands on each slice, or else beside its name. */
function labelsOf({ values, isLabelled, isShare, format }: Series) {
  const whole = values.reduce((sum, value) => sum + (value || 0), 0)
  return values.map(value => {
    const share = (value || 0) / whole
    const text = isLabelled ? (isShare ? say(share, '%') : say(value, format)) : ''
    return { share, text, isNarrow: share < NARROW }
  })
}

function drawSlices(series: Series, width: number, height: number) {
  const { names, colorAt, kind } = series
  const [x, y, radius] = [width / 2, height / 2, Math.min(width, height) / 2 - 4]
  const hole = kind === 'doughnutChart' ? radius / 2 : 0
  let before = 0
  const at = (turn: number, far: number) => [
    x + far * Math.sin(2 * Math.PI * turn),
    y - far * Math.cos(2 * Math.PI * turn),
  ]
  return labelsOf(series).flatMap(({ share, text, isNarrow }, index) => {
    if (!share) return []
    // a whole circle has no corners
    const [from, to] = [before, (before += Math.min(share, 0.9999))]
    const big = to - from > 0.5 ? 1 : 0
    const edge = `M${at(from, hole)}L${at(from, radius)}A${radius},${radius} 0 ${big} 1 ${at(to, radius)}L${at(to, hole)}A${hole},${hole} 0 ${big} 0 ${at(from, hole)}`
    const [left, top] = at((from + to) / 2, hole ? (radius + hole) / 2 : radius * 0.7) as [number, number]
    const slice = svg('path', { d: edge, fill: colorAt(index), stroke: '#fff' }, svg('title', {}, names[index] ?? ''))
    return text && !isNarrow ? [slice, words(left, top + 5, 'middle', text)] : [slice]
  })
}

function drawRadar(all: Series[], width: number, height: number) {
  const { marks, part } = scaleOf(all.flatMap(({ values }) => values))
  const { names } = all[0]!
  const far = Math.min(width, height) / 2 - LETTERS * 1.5
  const at = (turn: number, share: number): [number, number] => {
    const angle = (2 * Math.PI * turn) / names.length
    return [width / 2 + far * share * Math.sin(angle), height / 2 - far * share * Math.cos(angle)]
  }
  const ring = (shares: number[], stroke: string, more = {}) =>
    svg('polygon', { points: shares.map((share, turn) => at(turn, share)).join(' '), fill: 'none', stroke, ...more })
  return [
    ...marks.map(mark => ring(Array<number>(names.length).fill(part(mark)), '#e0e0e0')),
    ...all.map(({ values, color }) =>
      ring(
        values.map(value => part(value || 0)),
        color,
        { 'stroke-width': 2 },
      ),
    ),
    ...names.map((name, turn) => {
      const [x, y] = at(turn, 1 + 10 / far)
      const side = Math.sin((2 * Math.PI * turn) / names.length)
      return words(x, y + 5, side > 0.1 ? 'start' : side < -0.1 ? 'end' : 'middle', name)
    }),
  ]
}

/** Which colour stands for which name, in as many lines as they need. */
function legendOf(named: [name: string, color: string][], width: number) {
  const lines: { x: number; name: string; color: string }[][] = [[]]
  let reached = 0
  for (const [given, color] of named) {
    const name = shortened(given, width - 40)
    const size = widthOf(name) + 32
    if (reached && reached + size > width) {
      lines.push([])
      reached = 0
    }
    lines.at(-1)!.push({ x: reached, name, color })
    reached += size
  }
  return lines.map(line => {
    const last = line.at(-1)
    const free = last ? (width - last.x - widthOf(last.name) - 16) / 2 : 0
    return line.map(one => ({ ...one, x: one.x + free }))
  })
}

/** Nothing for kinds that can't be drawn. */
export function drawChart({ xml, theme: given, width: wide, height: high, points = 12 }: Chart): Element | undefined {
  const read = (text: string) => new DOMParser().parseFromString(text, 'text/xml')
  const [theme, tree] = [readTheme(given ? read(given) : undefined), read(xml)]
  const [area] = all(tree, 'plotArea')
  const plots = [...(area?.children ?? [])].filter(({ localName }) => localName.endsWith('Chart'))
  const hasSlices = /^(pie|doughnut)/.test(plots[0]?.localName ?? '')
  const mixed = colorsOf(tree, theme)
  const series = plots.flatMap((plot, at) => seriesOf(plot, at, mixed, theme))
  if (
    !area ||
    !series.length ||
    !plots.every(({ localName }) => KINDS.test(localName.replace('3D', ''))) ||
    all(tree, 'logBase').length
  )
    return undefined
  // everything grows with the letters, as far as there is room
  const told = Number(attribute(own(tree.documentElement, 'txPr', 'p', 'pPr', 'defRPr'), 'sz') ?? 0) / 100
  const scale = Math.max(1, Math.min(((Math.max(told, points) / 3) * 4) / LETTERS, wide / 300))
  const [width, height] = [wide / scale, high / scale]
  const head = own(area.parentElement!, 'title')
  const said = head && all(head, 't').map(({ textContent }) => textContent)
  const title = said?.join('') || kept(head)[0] || (series.length === 1 ? series[0]!.name : '')
  const named = hasSlices
    ? labelsOf(series[0]!).map(({ text, isNarrow }, at): [string, string] => [
        `${series[0]!.names[at] ?? ''}${isNarrow && text ? ` ${text}` : ''}`,
        series[0]!.colorAt(at),
      ])
    : series.filter(({ color }) => color !== 'none').map(({ name, color }): [string, string] => [name, color])
  const legend = named.length > 1 ? legendOf(named, width) : []
  const [top, foot] = [title ? 28 : 4, 4 + legend.length * 20]
  const room = height - top - foot
  const inside = hasSlices
    ? drawSlices(series[0]!, width, room)
    : series[0]!.kind === 'radarChart'
      ? drawRadar(series, width, room)
      : drawValues(series, area, width, room)
  const names = legend.flatMap((line, at) =>
    line.flatMap(({ x, name, color }) => {
      const y = height - foot + at * 20 + 15
      return [svg('rect', { x, y: y - 10, width: 10, height: 10, fill: color }), words(x + 16, y, 'start', name)]
    }),
  )
  return svg(
    'svg',
    {
      xmlns: 'http://www.w3.org/2000/svg',
      width: wide,
      height: high,
      viewBox: `0 0 ${width} ${height}`,
      'font-family': 'sans-serif',
    },
    svg('rect', { width, height, fill: '#fff' }),
    words(width / 2, 20, 'middle', shortened(title, width), { 'font-size': 16, 'font-weight': 'bold' }),
    svg('g', { transform: `translate(0 ${top})` }, ...inside),
    ...names,
  )
}
