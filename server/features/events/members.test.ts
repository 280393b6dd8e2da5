import { afterEach, expect, test } from 'vitest'
import { MAX_MEMBER_COUNT_KEY } from '@/model/constants'
import { getAcls, modifyAcls } from '@/model/acls'
import { EventClass, EventRight, MemberClass } from '@/model/eventClasses'
import { finishEvent, getEventSelf, getInvitations, queryEventMembers, setEventSettings } from '@/model/eventCodes'
import * as codes from '@/model/members'
import { queryOperationsWithLinks } from '@/model/messageCards'
import { finishNotice, getMessages, pullTopic, queryNotices } from '@/model/messages'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { globalSettings } from '../../settings'
import { startTeam, type Name } from '../../testTeam'
import { inviteTo } from './write'

const team = startTeam()
const { call } = team
const object = { idCode: demoId(EventClass.Event, '2027 年度预算') }
const person = (name: Name) => ({ user: { idCode: personId(name) } })
const members = async () => (await call('周敏', queryEventMembers, { vars: object }))[0]!.members!
const names = async () => (await members()).map(({ user }) => user.name).sort()
const add = (who: Name, ...added: Name[]) =>
  call(who, codes.addEventMembersByRole, { object, vars: { members: added.map(person) } })
const remove = (who: Name, ...removed: Name[]) =>
  call(who, codes.removeEventMembers, { object, vars: { members: removed.map(person) } })

afterEach(() => void (globalSettings[MAX_MEMBER_COUNT_KEY] = 0))

test('the owner alone adds and removes people', async () => {
  expect(await names()).toEqual(['周敏', '李晓明', '陈思远'])
  await expect(add('陈思远', '孙浩然')).rejects.toThrow('没有权限修改此事项')
  await expect(remove('陈思远', '李晓明')).rejects.toThrow('没有权限修改此事项')
  await expect(remove('周敏', '周敏')).rejects.toThrow('项目创建者不能退出项目')

  const { members: listed } = await add('周敏', '孙浩然', '李晓明')
  expect(listed.map(({ user }) => user.name)).toHaveLength(4)
  // a colleague has added him at the same time, and says that he has it to do
  const atWork = { ...person('孙浩然'), roleClassCode: MemberClass.Executor }
  await call('周敏', codes.addEventMembersByRole, { object, vars: { members: [atWork] } })
  expect((await members()).find(({ user }) => user.name === '孙浩然')!.classCodes).toContain(MemberClass.Executor)
  await remove('周敏', '孙浩然')
  expect(await names()).not.toContain('孙浩然')
})

test('an event takes no more people than the setting allows', async () => {
  globalSettings[MAX_MEMBER_COUNT_KEY] = 4
  await expect(add('周敏', '孙浩然', '王雨桐')).rejects.toThrow('成员数量最多4个')
  // all or nobody
  expect(await names()).toHaveLength(3)
})

test('people join by themselves only where the event is open to them, and leave when they like', async () => {
  const join = (who: Name, joining = who) =>
    call(who, codes.addEventMembers, { object, vars: { members: [person(joining)] } })
  await expect(join('何佳怡')).rejects.toThrow('没有权限查看')
  team.server.db.run('UPDATE events SET public = 1 WHERE idCode = ?', object.idCode)
  await expect(join('何佳怡')).rejects.toThrow('没有权限修改此事项')
  await call('周敏', setEventSettings, { object, vars: { settings: { allowJoinBySelf: true } } })
  await expect(join('何佳怡', '林可欣')).rejects.toThrow('没有权限修改此事项')
  await join('何佳怡')
  expect(await names()).toContain('何佳怡')
  await remove('何佳怡', '何佳怡')
  // the role is the owner's to give
  const executor = { ...person('何佳怡'), roleClassCode: MemberClass.Executor }
  await call('何佳怡', codes.addEventMembers, { object, vars: { members: [executor] } })
  await expect(call('何佳怡', finishEvent, { object })).rejects.toThrow('没有权限修改此事项')
  await remove('何佳怡', '何佳怡')
  expect(await names()).not.toContain('何佳怡')
  // but not when others have taken them out, until these take them in again
  await join('何佳怡')
  await remove('周敏', '何佳怡')
  await expect(join('何佳怡')).rejects.toThrow('没有权限修改此事项')
  await add('周敏', '何佳怡')
  await remove('何佳怡', '何佳怡')
  await join('何佳怡')
})

test('an executor may finish the event until somebody takes the role back', async () => {
  const set = (roleClassCode: string) =>
    call('周敏', codes.setEventMemberRole, { object, vars: { members: [person('李晓明')], roleClassCode } })
  await expect(call('李晓明', finishEvent, { object })).rejects.toThrow('没有权限修改此事项')
  await set(MemberClass.Executor)
  await call('李晓明', finishEvent, { object })
  await set(MemberClass.Observer)
  await expect(call('李晓明', finishEvent, { object })).rejects.toThrow('没有权限修改此事项')
  await expect(set(MemberClass.Owner)).rejects.toThrow('没有该成员角色')
})

test('an invitation is answered by whom it is for, or taken back', async () => {
  const invite = async (name: Name) => {
    inviteTo(team.server, object.idCode, [{ user: personId(name) }])
    return (await call('周敏', getInvitations, { object }))[0]!
  }
  await call('周敏', codes.inviteToEvent, { object, vars: { personList: [{ idCode: personId('林可欣') }] } })
  const [notice] = await call('林可欣', queryNotices, { vars: {} })
  expect(notice!.message.pushTitle).toBe('邀请您加入：2027 年度预算')
  // who has only read it finds it again, until he has answered
  const finish = () => call('林可欣', finishNotice, { object: { idCode: notice!.idCode } })
  const isWaiting = async () =>
    (await call('林可欣', queryNotices, { vars: {} })).some(({ idCode }) => idCode === notice!.idCode)
  expect(await finish()).toEqual({ waits: true })
  expect(await isWaiting()).toBe(true)
  // whoever is invited sees what he would join, and joins by himself
  const [about] = notice!.message.content.relatedTos
  await call('林可欣', getEventSelf, { object: about })
  await call('林可欣', codes.addEventMembers, { object: about, vars: { members: [person('林可欣')] } })
  expect([await names(), await call('周敏', getInvitations, { object })]).toEqual([
    expect.arrayContaining(['林可欣']),
    [],
  ])

  // elsewhere than on the notice's buttons, which then say so
  const card = { idCode: notice!.message.content.data!.idCode }
  expect(await call('林可欣', queryOperationsWithLinks, { vars: card })).toMatchObject([{ disabledLabel: '已同意' }])
  expect(await finish()).toEqual({ waits: false })
  expect(await isWaiting()).toBe(false)
  const [answer] = await call('周敏', queryNotices, { vars: {} })
  expect(answer!.message.pushTitle).toBe('林可欣 接受了加入事项的邀请：2027 年度预算')

  // one who joined and was removed again isn't invited any more
  await call('周敏', codes.removeEventMembers, { object, vars: { members: [person('林可欣')] } })
  await expect(
    call('林可欣', codes.addEventMembers, { object: about, vars: { members: [person('林可欣')] } }),
  ).rejects.toThrow('没有权限')

  const { idCode: room } = (await call('周敏', pullTopic, { object }))!
  const first = await invite('王雨桐')
  await expect(call('赵一帆', codes.acceptEventInvitation, { object: first })).rejects.toThrow('邀请已失效')
  await call('王雨桐', codes.acceptEventInvitation, { object: first })
  expect(await names()).toContain('王雨桐')
  const { messages } = await call('周敏', getMessages, { object: { idCode: room }, vars: {} })
  expect(messages.map(({ content }) => content.text)).toEqual(['王雨桐 加入了群聊'])
  await call('赵一帆', codes.denyEventInvitation, { object: await invite('赵一帆') })
  const third = await invite('赵一帆')
  await expect(
    call('王雨桐', codes.cancelEventInvitations, { object, vars: { invitations: [third] } }),
  ).rejects.toThrow('没有权限修改此事项')
  const acls = async () => (await call('周敏', getAcls, { vars: object })).map(({ subject }) => subject.idCode)
  const grant = (name: Name) => {
    const given = { subject: { idCode: personId(name) }, object, resFullCode: EventRight.editTitle, value: true }
    return call('周敏', modifyAcls, { vars: { object, acls: [given] } })
  }
  await grant('赵一帆')
  await call('周敏', codes.cancelEventInvitations, { object, vars: { invitations: [third] } })
  expect([await call('周敏', getInvitations, { object }), await acls()]).toEqual([[], []])

  // what was granted to somebody who comes is his, and visitors see no other number than their own
  const [fourth] = [await invite('赵一帆'), await invite('何佳怡')]
  await grant('赵一帆')
  expect((await call('赵一帆', getInvitations, { object })).map(({ user }) => user!.name)).toEqual(['赵一帆'])
  await call('赵一帆', codes.acceptEventInvitation, { object: fourth })
  expect(await acls()).toEqual([personId('赵一帆')])
})

test('an event is handed over, and its former owner stays a member', async () => {
  const give = (who: Name, owner: Name) => call(who, codes.setEventOwner, { object, vars: { owner: person(owner) } })
  await expect(give('陈思远', '陈思远')).rejects.toThrow('没有权限修改此事项')
  const { creator } = await give('周敏', '陈思远')
  expect(creator.name).toBe('陈思远')
  await expect(add('周敏', '孙浩然')).rejects.toThrow('没有权限修改此事项')
  await add('陈思远', '孙浩然')
})
