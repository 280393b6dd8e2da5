import { afterEach, expect, test, vi } from 'vitest'
import { device } from './device'

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['(Linux; Android 14; Pixel 7) Chrome/156', { maker: '', brand: '', model: 'Pixel 7' }],
  ['(Linux; Android 12; HUAWEI P60 Build/HUAWEI) Chrome/99', { maker: 'HUAWEI', brand: 'HUAWEI', model: 'HUAWEI P60' }],
  ['(Linux; U; Android 13; Redmi K60 Build/TKQ1) ', { maker: 'Xiaomi', brand: 'Redmi', model: 'Redmi K60' }],
  ['(iPhone; CPU iPhone OS 17_0 like Mac OS X)', { maker: 'Apple', brand: 'Apple', model: 'iPhone' }],
  ['(X11; Linux x86_64) Chrome/156', { maker: '', brand: '', model: '' }],
])('a browser that calls itself %s', async (userAgent, info) => {
  vi.stubGlobal('navigator', { userAgent: `Mozilla/5.0 ${userAgent}` })
  expect(await device.info()).toEqual(info)
})
