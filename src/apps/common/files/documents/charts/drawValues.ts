import { widthOf } from '../letters'
import { attribute, own } from '../office'
import { LETTERS, scaleOf, shortened, svg, words } from './drawn'
import { say, type Series } from './series'

/** From where to where each value reaches: from zero, or from what it stands on. */
function spansOf(all: Series[], count: number) {
  const reached = new Map<string, number>()
  const sumOf = (pile: number | undefined, at: number) =>
    all.reduce((sum, one) => sum + (one.pile === pile ? Math.abs(one.values[at] || 0) : 0), 0) || 1
  return all.map(({ values, pile, isWhole }) =>
    Array.from({ length: count }, (_, at): [number, number] => {
      const value = (values[at] || 0) / (isWhole ? sumOf(pile, at) : 1)
      if (pile === undefined) return [0, value]
      const side = `${pile} ${at} ${value < 0}`
      const from = reached.get(side) ?? 0
      reached.set(side, from + value)
      return [from, from + value]
    }),
  )
}

/** How an axis writes its numbers, if otherwise than their sheet. */
function formatOf(axis?: Element) {
  const format = own(axis, 'numFmt')
  const code = attribute(format, 'formatCode')
  return attribute(format, 'sourceLinked') === '1' || code === 'General' ? undefined : code
}

/** Bars, lines, areas and points, which stand in a field with names and values at its edges. */
export function drawValues(all: Series[], area: Element, width: number, height: number) {
  const axes = [...area.children].filter(({ localName }) => localName.endsWith('Ax'))
  const isLying = attribute(area.getElementsByTagNameNS('*', 'barDir')[0]) === 'bar'
  const isFree = all[0]!.kind === 'scatterChart'
  const isTurned = axes.some(
    axis => axis.localName !== 'valAx' && attribute(own(axis, 'scaling', 'orientation')) === 'maxMin',
  )
  const count = Math.max(1, ...all.map(({ values }) => values.length))
  const spans = spansOf(all, count)
  // shares and sums in one chart have a scale each
  const scales = [...new Set(all.map(one => one.axes))].map(key => {
    const axis = axes
      .filter(one => one.localName === 'valAx' && key.split(',').includes(attribute(own(one, 'axId')) ?? ''))
      .at(-1)
    const bound = (name: string) => {
      const given = attribute(own(axis, 'scaling', name))
      return given === undefined ? undefined : Number(given)
    }
    const mine = all.filter(one => one.axes === key)
    const scale = scaleOf(
      all.flatMap((one, at) => (one.axes === key ? spans[at]!.flat() : [])),
      { min: bound('min'), max: bound('max') },
    )
    const format = mine[0]!.isWhole ? '%' : (formatOf(axis) ?? mine[0]!.format)
    return { ...scale, key, texts: scale.marks.map(mark => say(mark, format)) }
  })
  const [main, other] = scales as [(typeof scales)[0], (typeof scales)[0]?]
  const across = isFree ? scaleOf(all.flatMap(({ names }) => names.map(Number))) : undefined
  const names = across
    ? []
    : all.reduce((most, one) => (one.names.length > most.length ? one.names : most), [] as string[])

  const widest = (texts: string[]) => Math.max(0, ...texts.map(widthOf))
  // names without room beside each other lean
  const isLeaning = !isLying && widest(names) + 6 > (width - 50) / count
  const lean = isLeaning ? Math.min(widest(names) * 0.7, height * 0.4, width * 0.3) : 0
  const beside = isLying ? Math.min(widest(names), width * 0.4) : Math.max(widest(main.texts), lean - width / count / 2)
  const [left, right] = [beside + 8, other && !isLying ? widest(other.texts) + 8 : isLying ? 20 : 8]
  const wide = width - left - right
  const below = LETTERS + 10 + lean
  const high = height - below - 16
  /** From how far along the names and how far up the values something is. */
  const place = (along: number, up: number): [number, number] => {
    const way = isTurned ? 1 - along : along
    return isLying ? [left + up * wide, 16 + high - way * high] : [left + way * wide, 16 + high - up * high]
  }
  const drawn: Element[] = main.marks.flatMap((mark, at) => {
    const [[x1, y1], [x2, y2]] = [place(0, main.part(mark)), place(1, main.part(mark))]
    const text = isLying
      ? words(x1, 16 + high + LETTERS + 4, 'middle', main.texts[at]!)
      : words(left - 4, y1 + 5, 'end', main.texts[at]!)
    return [svg('line', { x1, y1, x2, y2, stroke: mark ? '#e0e0e0' : '#8c8c8c' }), text]
  })
  if (!isLying)
    for (const [at, mark] of other?.marks.entries() ?? [])
      drawn.push(words(left + wide + 4, 16 + high * (1 - other!.part(mark)) + 5, 'start', other!.texts[at]!))
  const middle = (at: number, one: Series) =>
    across ? across.part(Number(one.names[at] || at + 1)) : (at + 0.5) / count
  const skipped = Math.ceil((count * (LETTERS + 4)) / (isLying ? high : wide))
  for (const [at, name] of names.entries()) {
    if (at % skipped) continue
    const [x, y] = place((at + 0.5) / count, 0)
    if (isLying) drawn.push(words(left - 4, y + 5, 'end', shortened(name, beside)))
    else if (isLeaning) {
      const [to, from] = [x + 4, 16 + high + LETTERS]
      drawn.push(words(to, from, 'end', shortened(name, lean / 0.7), { transform: `rotate(-45 ${to} ${from})` }))
    } else drawn.push(words(x, 16 + high + LETTERS + 4, 'middle', name))
  }
  for (const mark of across?.marks ?? [])
    drawn.push(words(place(across!.part(mark), 0)[0], 16 + high + LETTERS + 4, 'middle', say(mark)))

  const bars = all.filter(({ kind }) => kind === 'barChart')
  const slots = [...new Set(bars.map(one => one.pile ?? one))]
  for (const [index, one] of all.entries()) {
    const { part } = scales.find(({ key }) => key === one.axes)!
    const size = (slots.length > 1 ? 0.7 : 0.6) / slots.length
    const first = (1 - size * slots.length) / 2 + size * slots.indexOf(one.pile ?? one)
    const isBar = one.kind === 'barChart'
    const points = one.values.flatMap((value, at) => {
      const [x, y] = place(isBar ? (at + first + size / 2) / count : middle(at, one), part(spans[index]![at]![1]))
      return Number.isFinite(value) ? [{ x, y, at, value }] : []
    })
    const line = points.map(({ x, y }) => `${x},${y}`).join(' ')
    if (isBar) {
      for (const [at, [from, to]] of spans[index]!.entries()) {
        const corners = [place((at + first) / count, part(from)), place((at + first + size) / count, part(to))] as const
        const [[x1, y1], [x2, y2]] = corners
        const [x, y, wide, high] = [Math.min(x1, x2), Math.min(y1, y2), Math.abs(x2 - x1), Math.abs(y2 - y1)]
        drawn.push(svg('rect', { x, y, width: wide, height: high, fill: one.ownColors.get(at) ?? one.color }))
      }
    } else if (one.kind === 'areaChart') {
      const back = points.map(({ at }) => place(middle(at, one), part(spans[index]![at]![0]))).reverse()
      drawn.push(svg('polygon', { points: `${line} ${back.join(' ')}`, fill: one.color, 'fill-opacity': 0.7 }))
    } else {
      if (!one.isFree) drawn.push(svg('polyline', { points: line, fill: 'none', stroke: one.color, 'stroke-width': 2 }))
      if (one.hasDots) for (const { x, y } of points) drawn.push(svg('circle', { cx: x, cy: y, r: 3, fill: one.color }))
    }
    for (const { x, y, at, value } of one.isLabelled ? points : []) {
      const text = say(value, one.format)
      if (isBar && one.pile !== undefined) {
        const [from, to] = spans[index]![at]!
        const [x, y] = place((at + first + size / 2) / count, (part(from) + part(to)) / 2)
        drawn.push(words(x, y + 5, 'middle', text))
      } else if (isLying) drawn.push(words(x + (value < 0 ? -4 : 4), y + 5, value < 0 ? 'end' : 'start', text))
      else drawn.push(words(x, y + (value < 0 ? 14 : -4), 'middle', text))
    }
  }
  return drawn
}
