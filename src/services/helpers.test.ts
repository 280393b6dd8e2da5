import { afterEach, expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { today } from '@/kit/today'
import { getBeingId } from '@/model/objects'
import { readSigned, signVars } from '@/model/signing'
import { objectHelpers } from './objects'
import { phoneUtils } from './phoneUtils'
import { onceClick } from './taps'
import { timeHelpers } from './times'
import { objectToUrl, urlParamToObject } from './urls'
import { zipUtils } from './zip'

afterEach(() => void vi.useRealTimers())

test('page parameters come back from an address as they went', () => {
  const record = { title: '预算 & 计划?=“草稿”', list: [1, null] }
  const url = new URL(objectToUrl('https://app.example/pages/x', record))
  expect(urlParamToObject({ body: encodeURIComponent(url.searchParams.get('body')!) })).toEqual(record)
  expect(urlParamToObject({})).toBeNull()
})

test('signed variables are read only as they were signed', () => {
  const signed = signVars('text', 'code', 'user@1_2', { title: '周会' })
  expect(readSigned('text', 'code', signed)).toEqual({ vars: { title: '周会' } })
  expect(readSigned('text', 'other', signed)).toBeUndefined()
  expect(readSigned('text', 'code', { ...signed, v: btoa('%7B%7D') })).toBeUndefined()
})

test('packed texts come back, and stray bytes are skipped', () => {
  expect(zipUtils.unzipString(zipUtils.zipString('abc'))).toBe('abc')
  expect(zipUtils.unzipString(zipUtils.zipString(''))).toBe('')
  expect(zipUtils.Utf8ArrayToStr([...new TextEncoder().encode('早😀'), 0x80, 0xff, 0x41])).toBe('早😀A')
  expect(zipUtils.unzipValues({ a: zipUtils.zipString('x'), b: 1, c: null })).toEqual({ a: 'x', b: 1, c: null })
})

test.each([
  ['HuaWei', 11],
  ['xiaomi', 13],
  ['samsung', 91],
  ['APPLE', 91],
])('getDeviceType(%s) is %i', (maker, type) => expect(phoneUtils.getDeviceType(maker)).toBe(type))

test('objects are the same by their id, also when one is only named', () => {
  const a = { idCode: 'x.Event@aa_bb' }
  expect(objectHelpers.isSameQNObject(a, 'x.Event@aa_bb')).toBe(true)
  expect(objectHelpers.isSameQNObject(undefined, undefined)).toBe(false)
  expect(getBeingId(a)).toBe('aa_bb')
  expect(objectHelpers.getFullId(a)).toMatch(/^\w+$/)
})

test('a second quick tap is dropped, a later one runs', () => {
  vi.useFakeTimers()
  const page = { guards: {} }
  const open = vi.fn()
  onceClick(page, open, 'enterFieldClick', 1)
  onceClick(page, open, 'enterFieldClick', 2)
  onceClick(page, open, 'itemClick', 3)
  vi.advanceTimersByTime(2000)
  onceClick(page, open, 'enterFieldClick', 4)
  expect(open.mock.calls.flat()).toEqual([1, 3, 4])
})

test('times are short where the day is near', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 22, 20, 0) })
  const show = (date: Date) => [
    timeHelpers.standShowTime(date, true, true),
    timeHelpers.standShowTime(date, false, true),
  ]
  expect(show(new Date(2026, 11, 22, 9, 5))).toEqual(['09:05', '09:05'])
  expect(show(new Date(2026, 11, 21, 9, 5))).toEqual(['昨天 09:05', '昨天'])
  expect(show(new Date(2026, 2, 1, 9, 5))).toEqual(['3月1日 09:05', '3月1日'])
  expect(show(new Date(2025, 2, 1, 9, 5))).toEqual(['2025-03-01 09:05', '2025-03-01'])
  expect(timeHelpers.standShowTime('')).toBe('')

  const shown = computed(() => show(new Date(2026, 11, 22, 9, 5))[0])
  expect(shown.value).toBe('09:05')
  // the page stays open over midnight
  vi.setSystemTime(new Date(2026, 11, 23, 0, 1))
  today.value = '2026-12-23'
  expect(shown.value).toBe('昨天 09:05')
  expect(timeHelpers.formatDatetime('yyyy年MM月dd日 HH:mm', new Date(2026, 0, 2, 3, 4))).toBe('2026年01月02日 03:04')
  expect(timeHelpers.parseDate('1月2日 03:04', 'M月dd日 HH:mm').getMinutes()).toBe(4)
})
