// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { clipboard } from '@/kit/clipboard'
import { storage } from '@/kit/storage'
import { fakeDevice } from '@/kit/testing'
import { COPIED_SHARE } from '@/model/shares'
import { fillSubject } from '@/services/session'
import { expectShareText, readShareText } from './startupShare'

const applied = vi.hoisted(() => [] as unknown[])
vi.mock('@/apps/actions', () => ({
  hasAction: async () => true,
  dispatchPath: async (_action: string, { object }: { object: unknown }) => applied.push(object),
}))

const code = 'kelbo.share.Share@1_2'
const link = `https://vantrel.example/app?s=${code}`

beforeEach(() => {
  applied.length = 0
  storage.remove(COPIED_SHARE)
  fillSubject({ idCode: 'user@1_1', name: '周敏', imId: 'zhou', imPassword: '' })
  expectShareText()
})

test.each<[text: string, object: unknown[]]>([
  [link, [{ s: code }]],
  [`周敏邀请你加入：${link} 快来`, [{ s: code }]],
  [JSON.stringify({ idCode: code }), [{ idCode: code }]],
  ['https://vantrel.example/app?s=1', []],
])('the copied text %s applies %j', async (text, objects) => {
  fakeDevice(clipboard, { read: async () => text, write: async () => {} })
  await readShareText()
  expect(applied).toEqual(objects)
})

test('a link that the app has just copied itself is for others', async () => {
  storage.set(COPIED_SHARE, link)
  fakeDevice(clipboard, { read: async () => link, write: async () => {} })
  await readShareText()
  expect(applied).toEqual([])
})
