import { expect, test } from 'vitest'
import { fitted, linesAt, settingsOf, smaller } from './posterRules'

test.each([
  ['one line stands on the anchor', '邀请', 60, 32, [60]],
  ['two grow upwards', '扫码\n下载', 446, 24, [422, 446]],
  ['but not over the edge', '伙伴\n邀请', 60, 32, [40, 72]],
])('%s', (_name, text, anchor, fontSize, places) => {
  expect(linesAt(anchor, text, { color: 'white', fontSize }).map(({ y }) => y)).toEqual(places)
})

test.each([
  ['goes on in the next line', '秋季新品发布会门店', 20, ['秋季新品发布', '会门店']],
  ['breaks before a Latin word', '发布会 Autumn', 20, ['发布会', 'Autumn']],
  ['begins no line with a comma', '秋季新品发布，来吧', 20, ['秋季新品发', '布，来吧']],
  ['gets smaller only when there is no room', '秋'.repeat(36), 13, Array(4).fill('秋'.repeat(9))],
  ['ends where its place does', '秋'.repeat(80), 10, [...Array(4).fill('秋'.repeat(12)), `${'秋'.repeat(11)}…`]],
  ['of many short lines, too', '秋\n'.repeat(9), 10, ['秋', '秋', '秋', '秋', '秋…']],
])('a long text %s', (_name, text, size, lines) => {
  const place = { anchor: 60, width: 120, top: 0, bottom: 80 }
  const font = { color: 'white', fontSize: 20 }
  const widthOf = (line: string, fontSize: number) =>
    [...line].reduce((sum, sign) => sum + (sign > '~' ? fontSize : fontSize / 2), 0)
  const drawn = fitted(text, font, place, widthOf)
  expect([drawn.fontSize, drawn.lines.map(({ line }) => line)]).toEqual([size, lines])
})

test('a poster without settings hides its logo, and each that is given counts whole', () => {
  expect(settingsOf({}).showLogo).toBe(false)
  const title = { color: 'red', fontSize: 11 }
  const settings = settingsOf({ settings: { title } as never })
  expect(settings).toMatchObject({ title, backgroundColor: '#7ACBDC' })
  expect([smaller(title), smaller({ ...title, fontSize: 10 })]).toEqual([10, undefined])
})
