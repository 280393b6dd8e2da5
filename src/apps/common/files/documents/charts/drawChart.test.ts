// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { drawChart } from './drawChart'
import { say } from './series'

const points = (...texts: (string | number)[]) =>
  `<c:strCache>${texts.map((text, at) => `<c:pt idx="${at}"><c:v>${text}</c:v></c:pt>`).join('')}</c:strCache>`
const series = (...values: (number | string)[]) => named(['春', '夏'], ...values)
const named = (names: (number | string)[], ...values: (number | string)[]) =>
  `<c:ser><c:tx>${points('销售')}</c:tx><c:cat>${points(...names)}</c:cat><c:val>${points(...values)}</c:val></c:ser>`
const drawAll = (inside: string, style = '') => {
  const xml = `<c:chartSpace xmlns:c="c" xmlns:a="a">${style}<c:chart><c:plotArea>${inside}</c:plotArea></c:chart></c:chartSpace>`
  return drawChart({ xml, theme: '', width: 400, height: 300 })
}
const draw = (kind: string, inside: string) => drawAll(`<c:${kind}>${inside}</c:${kind}>`)
const said = (chart?: Element) => [...chart!.querySelectorAll('text')].map(({ textContent }) => textContent)

test('bars stand on each other, and below zero', () => {
  const bars = (grouping: string, ...all: string[]) =>
    [...draw('barChart', `<c:grouping val="${grouping}"/>${all.join('')}`)!.querySelectorAll('g rect')].map(bar =>
      ['y', 'height'].map(name => Math.round(Number(bar.getAttribute(name)))),
    )
  const [, , [upper, height]] = bars('stacked', series(3, 1), series(2, 5)) as [number[], number[], [number, number]]
  expect(upper + height).toBe(bars('stacked', series(3, 1), series(2, 5))[0]![0])
  const [above, below] = bars('clustered', series(2, -2)) as [[number, number], [number, number]]
  expect(above[0] + above[1]).toBe(below[0])
  expect(draw('surfaceChart', series(1))).toBeUndefined()
})

test('shares have a scale beside that of sums, and what is no number is left out', () => {
  const axes = (id: number) => `<c:axId val="${id}"/><c:axId val="${id + 1}"/>`
  const share = series(0.1, '#N/A').replace('<c:val>', '<c:val><c:formatCode>0%</c:formatCode>')
  const chart = drawAll(
    `<c:barChart>${series(1000, 3000)}${axes(1)}</c:barChart><c:lineChart>${share}${axes(3)}</c:lineChart>`,
  )
  expect(said(chart)).toEqual(expect.arrayContaining(['0', '3000', '0%', '10%']))
  expect(chart!.querySelectorAll('circle')).toHaveLength(1)
  expect(chart!.outerHTML).not.toContain('NaN')
})

test.each([
  ['"¥"#,##0', 12_000, '¥12,000'],
  ['0.0"万元"', -3.5, '-3.5万元'],
  ['0.00%', 0.1234, '12.34%'],
  ['yyyy/m/d', 45_000, '2023/3/15'],
  ['General', 0.30000000000000004, '0.3'],
])('%s says %d as %s', (format, value, text) => expect(say(value, format)).toBe(text))

test('names are read whole, and without room beside each other they lean', () => {
  const names = ['华东区域销售中心', '华南区域销售中心', '西南区域销售中心', '西北区域销售中心', '东北区域销售中心']
  const leaning = (texts: string[]) =>
    draw('barChart', named(texts, 1, 2, 3, 4, 5))!.querySelectorAll('text[transform^="rotate"]').length
  expect([leaning(names), leaning(['东', '南', '西', '北', '中'])]).toEqual([5, 0])
  expect(said(draw('barChart', named(names, 1, 2, 3, 4, 5)))).toEqual(expect.arrayContaining(names))
  // of a series that somebody typed
  const typed = series(1).replace(/<c:tx>.*?<\/c:tx>/, '<c:tx><c:v>计划</c:v></c:tx>')
  expect(said(draw('barChart', typed))).toContain('计划')
})

test('without colours of their own, series differ in the one of their style', () => {
  const bars = drawAll(
    `<c:barChart>${[0, 1].map(at => series(1, 2).replace('<c:ser>', `<c:ser><c:idx val="${at}"/>`)).join('')}</c:barChart>`,
    '<c:style val="4"/>',
  )!
  const fills = [...bars.querySelectorAll('g rect')].map(bar => bar.getAttribute('fill'))
  expect(new Set(fills).size).toBe(2)
  expect(fills.every(fill => /^rgb\(/.test(fill!))).toBe(true)
})
