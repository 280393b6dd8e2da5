import { expect, test } from 'vitest'
import { linesAt, settingsOf, smaller } from './posterRules'

test.each([
  ['one line stands on the anchor', '邀请', 60, 32, [60]],
  ['two grow upwards', '扫码\n下载', 446, 24, [422, 446]],
  ['but not over the edge', '伙伴\n邀请', 60, 32, [40, 72]],
])('%s', (_name, text, anchor, fontSize, places) => {
  expect(linesAt(anchor, text, { color: 'white', fontSize }).map(({ y }) => y)).toEqual(places)
})

test('a poster without settings hides its logo, and each that is given counts whole', () => {
  expect(settingsOf({}).showLogo).toBe(false)
  const title = { color: 'red', fontSize: 11 }
  const settings = settingsOf({ settings: { title } as never })
  expect(settings).toMatchObject({ title, backgroundColor: '#7ACBDC' })
  expect([smaller(title), smaller({ ...title, fontSize: 10 })]).toEqual([10, undefined])
})
