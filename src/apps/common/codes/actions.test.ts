// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest'
import { browser } from '@/kit/browser'
import { scanner } from '@/kit/scanner'
import { fakeDevice, hearVoices } from '@/kit/testing'
import { EventClass } from '@/model/eventClasses'
import { $utils } from '@/services'
import { actAs } from '@/services/testing'
import { demoId } from '../../../../server/demo/ids'
import { sharedEvent, shareId } from '../../../../server/demo/shares'
import { startTeam } from '../../../../server/testTeam'
import { openLink, scanQRCode } from '../actions'

const team = startTeam()
const app = 'https://vantrel.example/app'
const enterField = vi.spyOn($utils.uiService, 'enterField').mockResolvedValue(true)
afterEach(() => void vi.useRealTimers())

const see = (result: string) => fakeDevice(scanner, { scan: async () => ({ scanType: 'QR_CODE', result }) })

test.each([
  ['r=13800000002', '好友请求已发出'],
  ['r=13800000003', '不能添加自己为伙伴'],
  ['r=1380000000', '信息不完备，请确认扫描的二维码是否正常。'],
  ['r=13800000002&from=poster', '信息不完备，请确认扫描的二维码是否正常。'],
  ['s=unknown', '邀请码已失效'],
  ['x', `无法解析二维码内容：${app}?x`],
])('a code of the app with %s says once: %s', async (query, message) => {
  actAs(team, '陈思远')
  const heard = hearVoices()
  see(`${app}?${query}`)
  const isFine = message === '好友请求已发出'
  expect(
    await scanQRCode().then(
      () => true,
      () => false,
    ),
  ).toBe(isFine)
  expect(heard).toMatchObject({ toasts: [message], isLoading: false })
})

test('an invitation opens what it leads to once its message has been read', async () => {
  actAs(team, '陈思远')
  const heard = hearVoices()
  see(`${app}?s=${shareId(sharedEvent)}`)
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  expect(await scanQRCode()).toMatchObject({ newPage: true })
  expect(heard.toasts).toEqual([`已加入：${sharedEvent}`])
  vi.advanceTimersByTime(999)
  expect(enterField).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(enterField.mock.lastCall![1]!.object!.idCode).toBe(demoId(EventClass.Event, sharedEvent))
})

test('an invitation that a colleague has sent as a link is taken up like its code', async () => {
  actAs(team, '何佳怡')
  const heard = hearVoices()
  await openLink({ vars: { link: `${app}?s=${shareId(sharedEvent)}` } })
  await openLink({ vars: { link: `${app}?s=${shareId(sharedEvent)}x` } })
  expect(heard).toMatchObject({ toasts: [`已加入：${sharedEvent}`, '邀请码已失效'], isLoading: false })
})

test('a foreign address opens in the browser, by a tap where the browser wants one', async () => {
  const heard = hearVoices()
  const opened: string[] = []
  fakeDevice(browser, { open: address => opened.push(address) > 1 })
  see('shop.example/menu')
  await scanQRCode()
  expect(heard.questions).toEqual(['https://shop.example/menu'])
  expect(opened).toEqual(['https://shop.example/menu', 'https://shop.example/menu'])
})
