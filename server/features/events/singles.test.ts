import { expect, test } from 'vitest'
import type { BffCode } from '@/model/codes'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as events from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { FinanceClass } from '@/model/finance'
import { queryAction } from '@/model/menus'
import { scheduleOfEvent } from '@/model/schedules'
import { applyDefaultTemplate } from '@/model/subEvents'
import { demoId } from '../../demo/ids'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const KINDS: string[] = [ContentClass.Schedule, FinanceClass.Content]
const shop = { idCode: demoId(EventClass.Event, '城南门店翻新') }

async function add(name: Name, object: object, kind: string) {
  const tools = await call(name, queryAction, { object, group: 'cmd.content', tag: EventClass.Event })
  const { functionCode } = tools.find(({ clientOptions }) => clientOptions?.contentClassCode === kind)!
  return call(name, functionCode as BffCode<unknown, ContentLink>, { object })
}
const seenBy = async (name: Name, object = shop) =>
  (await call(name, events.getEventContentLinks, { object })).contentLinks.filter(link =>
    KINDS.includes(link.contentClassCode!),
  )

test('a template adds no second time and no second budget', async () => {
  const template = await call('李晓明', events.newTemplate, { vars: {} })
  for (const kind of KINDS) {
    await add('李晓明', template, kind)
    await add('李晓明', shop, kind)
  }
  const before = await seenBy('周敏')
  await call('李晓明', applyDefaultTemplate, { vars: { object: shop, template } })
  expect((await seenBy('周敏')).map(({ idCode }) => idCode)).toEqual(before.map(({ idCode }) => idCode))
  expect(before).toHaveLength(KINDS.length)
})

test.each(KINDS)('a private %s keeps nobody else from having one', async kind => {
  for (const link of await seenBy('李晓明')) await call('李晓明', events.deleteContent, { object: link })
  const own = await add('李晓明', shop, kind)
  await call('李晓明', events.setLinkPrivate, { object: own, vars: { isPrivate: 1, whiteList: [] } })
  const { idCode } = await add('周敏', shop, kind)
  expect((await add('孙浩然', shop, kind)).idCode).toBe(idCode)
  const publish = () => call('李晓明', events.setLinkPrivate, { object: own, vars: { isPrivate: 0, whiteList: [] } })
  await expect(publish()).rejects.toThrow('大家已有')
  await call('周敏', events.deleteContent, { object: { idCode } })
  await publish()
})

test('the dates stay while a card shows them', async () => {
  const [first] = await seenBy('李晓明')
  await call('李晓明', events.setLinkPrivate, { object: first!, vars: { isPrivate: 1, whiteList: [] } })
  const second = await add('周敏', shop, ContentClass.Schedule)
  const begins = async () => (await call('周敏', scheduleOfEvent, { vars: shop }))[0]?.startTime
  const before = await begins()
  expect(before).toBeTruthy()
  await call('周敏', events.deleteContent, { object: second })
  expect(await begins()).toBe(before)
  await call('李晓明', events.deleteContent, { object: first! })
  expect(await begins()).toBeFalsy()
})
