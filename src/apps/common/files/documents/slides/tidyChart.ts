import { isLiftable, liftChart } from './belowZero'
import { nameWith } from './finishCharts'
import { addSums, isStack } from './stacking'

const points = (xml: string, part: string) => {
  const cache = new RegExp(`<c:${part}>.*?</c:${part}>`, 's').exec(xml)?.[0] ?? ''
  return [...cache.matchAll(/<c:pt idx="(\d+)"[^>]*>\s*<c:v>([^<]*)</g)].map(
    ([, at, text]) => [Number(at), text!] as const,
  )
}

/** Values as the labels beside them would say them. */
function labelsOf(series: string): Map<number, string> {
  const values = points(series, 'val').map(([at, text]) => [at, Number(text)] as const)
  const whole = values.reduce((sum, [, value]) => sum + Math.abs(value), 0)
  const isShare = series.includes('<c:showPercent val="1"')
  const hasPercent = /<c:formatCode>[^<]*%/.test(series)
  const say = (value: number) =>
    isShare || hasPercent
      ? `${Math.round((isShare ? value / whole : value) * 1000) / 10}%`
      : String(Number(value.toPrecision(6)))
  return new Map(values.map(([at, value]) => [at, say(value)]))
}

/** Whether values stand beside what is drawn of them: a series says so, or else its chart. */
const isLabelled = (series: string, chart: string) =>
  /<c:show(Val|Percent) val="1"/.test(
    series.includes('<c:dLbls>') ? series : chart.replace(/<c:ser>.*?<\/c:ser>/gs, ''),
  )

const isBelowZero = (series: string[]) => series.some(one => /<c:numCache>(?:(?!<\/c:numCache>).)*<c:v>-/s.test(one))

/** Lines and grounds that stand on each other would be drawn side by side, and what is below zero not at all. */
const isBeyond = (xml: string, series: string[]) =>
  (series.length > 1 && /<c:grouping val="(percentS|s)tacked"/.test(xml) && !isStack(xml)) ||
  xml.includes('<c:logBase') ||
  (isBelowZero(series) && !isLiftable(xml))

/**
 * The drawer knows no labels beside bars and slices, and no title that follows from the only series. Both are written where
 * it looks: into the names. Lying bars begin at the lower edge.
 */
export function tidyChart(xml: string): string {
  const series = xml.match(/<c:ser>.*?<\/c:ser>/gs) ?? []
  // without its content it is named, as everything is that can't be drawn
  if (isBeyond(xml, series)) return '<c:chartSpace xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart"/>'
  const [only] = series
  let tidied = xml
  const isLying = xml.includes('<c:barDir val="bar"') && !/<c:catAx>.*?<c:orientation val="maxMin"/s.test(xml)
  const isStacked = series.length > 1 && isStack(xml)
  // what is said by names needs a place for them
  if (series.length > 1 && !xml.includes('<c:legend>') && (isStacked || series.some(one => isLabelled(one, xml))))
    tidied = tidied.replace('</c:plotArea>', '</c:plotArea><c:legend><c:legendPos val="b"/></c:legend>')
  if (series.length > 1)
    for (const one of series) {
      if (!isLabelled(one, xml)) continue
      const said = labelsOf(one)
      const labels = Array.from({ length: Math.max(...said.keys()) + 1 }, (_, at) => said.get(at) ?? '')
      const named = one.replace(/(<c:tx>.*?<c:v>)([^<]*)/s, (_, tag: string, name: string) => {
        return tag + nameWith(name, isLying ? labels.reverse() : labels)
      })
      tidied = tidied.replace(one, () => named)
    }
  if (isStacked) tidied = addSums(tidied)
  if (series.length === 1 && only) {
    const [[, name] = []] = points(only, 'tx')
    const title = `<c:title><c:tx><c:rich><a:bodyPr/><a:p><a:r><a:t>${name}</a:t></a:r></a:p></c:rich></c:tx>`
    const head = tidied.slice(0, tidied.indexOf('<c:plotArea>'))
    if (name && /<c:title>(?!\s*<c:tx>)/.test(head) && !/<c:autoTitleDeleted val="1"/.test(head))
      tidied = tidied.replace('<c:title>', () => title)
    if (isLabelled(only, xml)) {
      const labels = labelsOf(only)
      // longer names need the room at the side
      tidied = tidied.replace(/<c:legendPos val="[tb]"/, '<c:legendPos val="r"')
      tidied = tidied.replace(/<c:cat>.*?<\/c:cat>/s, names =>
        names.replace(
          /(<c:pt idx="(\d+)"[^>]*>\s*<c:v>[^<]*)</g,
          (_, said: string, at: string) => `${said}  ${labels.get(Number(at)) ?? ''}<`,
        ),
      )
    }
  }
  if (isBelowZero(series)) return liftChart(tidied)
  if (!isLying) return tidied
  return tidied.replace(/<c:(cat|val)>.*?<\/c:\1>/gs, cache => {
    const count = Number(/<c:ptCount val="(\d+)"/.exec(cache)?.[1] ?? 0)
    return cache.replace(/<c:pt idx="(\d+)"/g, (_, at: string) => `<c:pt idx="${count - 1 - Number(at)}"`)
  })
}
