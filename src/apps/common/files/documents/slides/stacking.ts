import { attributeOf, cache, isBar, isName, valuesOf } from './chartParts'

/** The name of the sums of what stands on each other, by which a chart is known once it is drawn. */
const SUMS = '\ufdd1'

/** Whether a chart has nothing but bars, which stand on each other. */
export const isStack = (xml: string) =>
  /<c:grouping val="(percentS|s)tacked"/.test(xml) && (xml.match(/<c:\w+Chart>/g) ?? []).join() === '<c:barChart>'

/** Bars that stand on each other are drawn side by side, beside their sums, which take the room that they need together. */
export function addSums(xml: string): string {
  const all = (xml.match(/<c:ser>.*?<\/c:ser>/gs) ?? []).map(valuesOf)
  const sums = all[0]!.map((_, at) => all.reduce((sum, values) => sum + (values[at] ?? 0), 0))
  const isShare = xml.includes('"percentStacked"')
  const written = (values: number[]) => {
    const shown = values.map((value, at) => (isShare ? (100 * value) / (sums[at] || 1) : value))
    return `<c:val><c:numRef>${cache('num', shown)}</c:numRef></c:val>`
  }
  const [names = ''] = /<c:cat>.*?<\/c:cat>/s.exec(xml) ?? []
  const order = `<c:idx val="${all.length}"/><c:order val="${all.length}"/>`
  const last = `<c:ser>${order}<c:tx><c:strRef>${cache('str', [SUMS])}</c:strRef></c:tx>${names}${written(sums)}</c:ser>`
  let at = 0
  return xml.replace(/<c:grouping val="\w+"/, '<c:grouping val="clustered"').replace(/<c:ser>.*?<\/c:ser>/gs, one => {
    const tidied = one.replace(/<c:val>.*?<\/c:val>/s, () => written(all[at]!))
    return ++at === all.length ? tidied + last : tidied
  })
}

/** Puts the bars of a drawn chart on each other, and takes their sums away. */
export function stackBars(chart: string): string {
  if (!chart.includes(SUMS)) return chart
  const plain = chart.replace(new RegExp(`<rect [^>]*/><text [^>]*>${SUMS}</text>`), '')
  const rects = plain.match(/<rect [^>]*\/>/g) ?? []
  const bars = rects.filter(isBar)
  const names = rects.filter(isName).length
  const count = bars.length / (names + 1)
  const isLying = bars.every(tag => attributeOf(tag, 'x') === attributeOf(bars[0]!, 'x'))
  const reached = new Array<number>(count).fill(0)
  let at = 0
  return plain.replace(/<rect [^>]*\/>/g, tag => {
    if (!isBar(tag)) return tag
    const [series, category] = [Math.floor(at / count), at++ % count]
    if (series === names) return ''
    const [first, last] = [bars[category]!, bars[names * count + category]!]
    const span = (start: string, size: string) =>
      attributeOf(last, start) + attributeOf(last, size) - attributeOf(first, start)
    const [width, height] = [attributeOf(tag, 'width'), attributeOf(tag, 'height')]
    const before = reached[category]!
    reached[category] = before + (isLying ? width : height)
    const place = isLying
      ? [attributeOf(tag, 'x') + before, attributeOf(first, 'y'), width, span('y', 'height')]
      : [attributeOf(first, 'x'), attributeOf(tag, 'y') - before, span('x', 'width'), height]
    const fill = tag.slice(tag.indexOf('fill='))
    return `<rect ${['x', 'y', 'width', 'height'].map((name, index) => `${name}="${place[index]!.toFixed(2)}"`).join(' ')} ${fill}`
  })
}
