import { expect, test } from 'vitest'
import { getAcls, modifyAcls } from '@/model/acls'
import { EventClass, EventRight } from '@/model/eventClasses'
import { finishEvent, querySubEvent, saveEventContent, setEventTitle } from '@/model/eventCodes'
import { isGranted } from '@/model/events'
import { removeEventMembers, addEventMembers } from '@/model/members'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const object = { idCode: demoId(EventClass.Event, '客户服务手册 2.0') }
const acl = (name: Name, resFullCode: string, value = true) => ({
  subject: { idCode: personId(name) },
  object,
  resFullCode,
  value,
})
const grant = (who: Name, ...acls: object[]) => call(who, modifyAcls, { vars: { object, acls } })
const rename = (who: Name) => call(who, setEventTitle, { object: { ...object, title: '客户服务手册' } })
const refused = /没有|不是成员/

test('an event’s owner grants a member what else only executors may, until the member leaves', async () => {
  const [member, other] = ['李晓明', '王雨桐'] as const
  await expect(rename(member)).rejects.toThrow(refused)
  await expect(grant(member, acl(member, EventRight.editTitle))).rejects.toThrow(refused)
  await grant('周敏', acl(member, EventRight.editTitle))
  await rename(member)
  // title and text stand in one editor
  const content = { text: '另一个说明' }
  await call(member, saveEventContent, { object, vars: { title: '客户服务手册 3.0', content } })
  await expect(call(other, saveEventContent, { object, vars: { content } })).rejects.toThrow(refused)
  await expect(call(member, finishEvent, { object })).rejects.toThrow(refused)
  await expect(rename(other)).rejects.toThrow(refused)

  const members = [{ user: { idCode: personId(member) } }]
  await call('周敏', removeEventMembers, { object, vars: { members } })
  await call('周敏', addEventMembers, { object, vars: { members } })
  await expect(rename(member)).rejects.toThrow(refused)
})

test('only rights that exist go to people of the event', async () => {
  const everything = acl('周敏', EventRight.editMembers)
  const foreign = { ...acl('王雨桐', EventRight.editState), object: { idCode: 'another' } }
  for (const wrong of [everything, foreign])
    await expect(grant('周敏', wrong), JSON.stringify(wrong)).rejects.toThrow(refused)
  // the lists in which it stands offer it to nobody else
  const mayFinish = async () =>
    isGranted((await call('王雨桐', querySubEvent, { vars: object }))[0], EventRight.editState)
  expect(await mayFinish()).toBe(false)
  // somebody may have left while the owner still chose
  const gone = acl('孙浩然', EventRight.editState)
  await grant('周敏', gone, acl('王雨桐', EventRight.editState), acl('王雨桐', EventRight.editTitle, false))
  expect(await mayFinish()).toBe(true)
  expect(await call('周敏', getAcls, { vars: object })).toEqual([acl('王雨桐', EventRight.editState)])
  await call('王雨桐', finishEvent, { object })
})
