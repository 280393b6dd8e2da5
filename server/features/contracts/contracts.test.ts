import { expect, test } from 'vitest'
import * as approvals from '@/model/approvals'
import { bff } from '@/model/codes'
import { listComments } from '@/model/comments'
import { GroupSovf } from '@/model/constants'
import * as codes from '@/model/contracts'
import { ContractState } from '@/model/contracts'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as events from '@/model/eventCodes'
import { getEventSelf, getSnapshotDetail, setEventTitle } from '@/model/eventCodes'
import { queryAction } from '@/model/menus'
import type { ContentLink } from '@/model/events'
import { addEventMembers, removeEventMembers } from '@/model/members'
import { moveEvents } from '@/model/moving'
import { isClass } from '@/model/objects'
import { unregisterTeam } from '@/model/teams'
import { getRepeatSchedules, newMemo } from '@/model/schedules'
import { DAY, dayOf, startOfDay } from '../../days'
import { demoId } from '../../demo/ids'
import { personId, workspaceId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'
import { eventRow } from '../events/access'
import { moveEvent } from '../events/places'

const team = startTeam()
const { call } = team
const event = { idCode: demoId(EventClass.Event, '城南门店翻新') }
const users = (...names: Name[]) => names.map(name => ({ idCode: personId(name), name }))

async function newContract(maker: Name = '李晓明', about = event) {
  const snapshot = await call(maker, codes.createContract, { object: about })
  const { contentLinks } = await call(maker, getSnapshotDetail, { object: snapshot })
  const link = contentLinks!.find(({ contentClassCode }) => contentClassCode === codes.CONFIRM_LIST)!
  const object = { idCode: link.content!.idCode }
  return { snapshot, object, see: (name: Name) => call(name, codes.getConfirmList, { object }) }
}
const lastState = async (name: Name) => {
  const { _lastSnapshot } = await call(name, getEventSelf, { object: event })
  return Object.values(ContractState).find(state => isClass(_lastSnapshot, state))
}

test('a contract is prepared by one, signed by all, and revoked by all', async () => {
  const { object, see } = await newContract()
  // he may only have looked
  expect(await lastState('李晓明')).toBeUndefined()
  await expect(see('赵一帆')).rejects.toThrow('签约还没有发起')
  const add = (...names: Name[]) =>
    call('李晓明', codes.addSigners, { object, vars: { text: '', userList: users(...names) } })
  await expect(add('何佳怡')).rejects.toThrow('何佳怡看不到此事项')
  await add('赵一帆', '孙浩然')
  expect(await lastState('李晓明')).toBe(ContractState.Preparing)
  expect(await lastState('赵一帆')).toBeUndefined()
  await call('李晓明', codes.delSigners, { object, vars: { userList: users('孙浩然') } })
  await call('李晓明', codes.sendConfirm, { object })
  await expect(add('周敏')).rejects.toThrow('签约已发起')
  expect(await lastState('赵一帆')).toBe(ContractState.Confirming)

  const sign = (name: Name) => call(name, codes.confirmContract, { object })
  await expect(sign('周敏')).rejects.toThrow('没有需要您确认的内容')
  expect((await see('赵一帆')).confirmList!.map(({ name, canConfirm }) => [name, canConfirm])).toEqual([
    ['李晓明', false],
    ['赵一帆', true],
  ])
  await sign('赵一帆')
  await expect(sign('赵一帆')).rejects.toThrow('没有需要您确认的内容')
  expect((await see('赵一帆')).confirmed).toBe(false)
  await sign('李晓明')
  expect(await see('赵一帆')).toMatchObject({ confirmed: true, cancelling: false })
  await expect(call('李晓明', codes.withdrawContract, { object })).rejects.toThrow('没有权限取消')

  await expect(call('周敏', codes.revokeContract, { object: event })).rejects.toThrow('没有可以撤销的签约')
  await call('赵一帆', codes.revokeContract, { object: event })
  expect(await lastState('赵一帆')).toBe(ContractState.Cancelling)
  for (const name of ['赵一帆', '李晓明'] as const) await call(name, codes.confirmRevocation, { object })
  expect(await lastState('赵一帆')).toBe(ContractState.Cancelled)
})

test('a contract that is withdrawn is gone from everywhere', async () => {
  const count = async () => (await call('李晓明', codes.querySnapshots, { vars: event })).length
  const before = await count()
  const { object, snapshot } = await newContract()
  await call('李晓明', codes.sendConfirm, { object })
  expect(await count()).toBe(before + 1)
  await expect(call('赵一帆', codes.withdrawContract, { object })).rejects.toThrow('没有权限取消')
  await call('李晓明', codes.withdrawContract, { object })
  expect(await count()).toBe(before)
  await expect(call('李晓明', codes.confirmContract, { object })).rejects.toThrow('签约已取消')
  await expect(call('李晓明', getSnapshotDetail, { object: snapshot })).rejects.toThrow('不存在')
})

test('what others sign stays as it is, for its maker too', async () => {
  const { object, snapshot, see } = await newContract()
  await call('李晓明', codes.addSigners, { object, vars: { text: '', userList: users('赵一帆') } })
  await call('李晓明', codes.sendConfirm, { object })
  const { contentLinks } = await call('李晓明', getSnapshotDetail, { object: snapshot })
  const frozen = contentLinks!.find(link => isClass(link, ContentClass.SnapshotLink))!
  const own = contentLinks!.find(({ contentClassCode }) => contentClassCode === codes.CONFIRM_LIST)!
  const target = await call('李晓明', events.newEvent, { vars: {} })
  const changes = {
    title: () => call('李晓明', setEventTitle, { object: { ...snapshot, title: '别的' } }),
    text: () => call('李晓明', events.saveEventContent, { object: snapshot, vars: { content: { text: '别的' } } }),
    'a further content': () => call('李晓明', events.addResult, { object: snapshot, vars: { title: '别的' } }),
    'a hidden content': () =>
      call('李晓明', events.setLinkPrivate, { object: frozen, vars: { isPrivate: 1, whiteList: [] } }),
    signers: () => call('李晓明', events.deleteContent, { object: own }),
    'the whole': () => call('李晓明', events.deleteEvent, { object: snapshot }),
  }
  for (const [what, change] of Object.entries(changes)) await expect(change(), what).rejects.toThrow('没有权限')
  const copied = await call('李晓明', events.copyCheckLists, { target, copyList: [own] })
  expect(copied.error?.message).toBe('快照中的内容不能复制')
  expect((await see('赵一帆')).confirmList).toHaveLength(2)

  const unused = await newContract()
  await expect(call('赵一帆', events.deleteEvent, { object: unused.snapshot })).rejects.toThrow('没有权限')
  await call('李晓明', events.deleteEvent, { object: unused.snapshot })
})

/** 赵一帆 asks. */
async function askForApproval(approver: Name) {
  const add = bff<void, ContentLink>('kelbo.base.settings.bff.content.addApproveContent')
  const approval = (await call('赵一帆', add, { object: event })).content!
  await call('赵一帆', approvals.createApproval, { vars: { durationEvent: event, approveContent: approval } })
  await call('赵一帆', approvals.addApprover, { object: approval, vars: { index: 0, user: users(approver)[0]! } })
  await call('赵一帆', approvals.startApproval, { object: approval, vars: { remark: '请审批' } })
  return approval
}
const noticesOf = (name: Name) =>
  team.server.db
    .all<{ title: string }>('SELECT title FROM notices WHERE user = ? ORDER BY createTime', personId(name))
    .map(({ title }) => title.split('：')[0])
const remove = (who: Name, by: Name) => () =>
  call(by, removeEventMembers, { object: event, vars: { members: [{ user: users(who)[0]! }] } })
/** To where only 李晓明 may look. */
async function moveAway(object: { idCode: string }) {
  const target = await call('李晓明', events.newEvent, { vars: {} })
  expect(await call('李晓明', moveEvents, { target, moveList: [object] })).toEqual({})
}

test.each<[string, (task: { idCode: string }) => Promise<unknown>]>([
  ['has left', remove('孙浩然', '孙浩然')],
  ['was taken out', remove('孙浩然', '李晓明')],
  ['can’t open it since a move', moveAway],
])('a contract waits for no signer who %s', async (_how, happen) => {
  const [{ idCode }] = team.server.db.all<{ idCode: string }>(
    "SELECT idCode FROM events WHERE parent = ? AND title = '外立面与招牌拆除'",
    event.idCode,
  ) as [{ idCode: string }]
  const contracts = []
  for (const about of [event, { idCode }]) {
    const { object, see } = await newContract('李晓明', about)
    await call('李晓明', codes.addSigners, { object, vars: { text: '', userList: users('孙浩然') } })
    await call('李晓明', codes.sendConfirm, { object })
    contracts.push({ object, see, about })
  }
  const [whole, part] = contracts as [(typeof contracts)[0], (typeof contracts)[0]]
  await call('孙浩然', codes.confirmContract, { object: whole.object })
  await happen({ idCode })

  // what he has signed stands, and what he hasn't goes out anew without him
  expect((await whole.see('李晓明')).confirmList).toMatchObject([{ confirmed: false }, { confirmed: true }])
  expect(await part.see('李晓明')).toMatchObject({ needSend: true })
  expect(noticesOf('李晓明')).toContain('孙浩然看不到此事项，请调整签约人后重新发起')
  await expect(call('李晓明', codes.sendConfirm, { object: part.object })).rejects.toThrow(
    '孙浩然看不到此事项，请先移除',
  )
})

test('what somebody sent or asked for passes to whoever manages the event once he can’t open it any more', async () => {
  const { object, see } = await newContract('赵一帆')
  await call('赵一帆', codes.addSigners, { object, vars: { text: '', userList: users('孙浩然') } })
  await call('赵一帆', codes.sendConfirm, { object })
  await call('赵一帆', codes.confirmContract, { object })
  const approval = await askForApproval('孙浩然')
  await remove('赵一帆', '李晓明')()
  expect(noticesOf('李晓明')).toEqual(expect.arrayContaining(['由您接管签约', '由您接管申请']))
  await call('孙浩然', approvals.denyNode, {
    object: approvals.nodeUnderReview(await call('孙浩然', approvals.getApproval, { object: approval }))!,
    vars: { remark: '' },
  })
  expect(await call('李晓明', approvals.getApproval, { object: approval })).toMatchObject({ canStart: true })

  // what he has signed he goes on reading, as it was
  await call('孙浩然', codes.confirmContract, { object })
  expect(await see('李晓明')).toMatchObject({ confirmed: true })
  await call('李晓明', setEventTitle, { object: { ...event, title: '另一个名字' } })
  const vars = { idCode: '', from: 0, size: 10 }
  const own = (await call('赵一帆', codes.querySigned, { vars })).find(({ main }) => main!.title === '城南门店翻新')!
  const signed = await call('赵一帆', getSnapshotDetail, { object: own.main })
  expect([signed.title, JSON.stringify([signed, await see('赵一帆')]).includes('另一个名字')]).toEqual([
    '城南门店翻新',
    false,
  ])
  await expect(call('赵一帆', listComments, { object })).rejects.toThrow('没有权限查看')
  await call('赵一帆', codes.archiveSigned, { object: { ...own } })
  expect((await call('赵一帆', codes.querySignedFinished, { vars })).map(({ idCode }) => idCode)).toContain(own.idCode)
})

test('nothing waits for somebody who saw an event only through a workspace that is closed', async () => {
  team.server.db.run('UPDATE events SET public = 1 WHERE idCode = ?', event.idCode)
  const { object, see } = await newContract('赵一帆')
  await call('赵一帆', codes.addSigners, { object, vars: { text: '', userList: users('何佳怡') } })
  await call('赵一帆', codes.sendConfirm, { object })
  await askForApproval('何佳怡')
  await call('周敏', unregisterTeam, { object: { idCode: workspaceId('山岚设计') } })
  expect(await see('赵一帆')).toMatchObject({ needSend: true })
  expect(noticesOf('赵一帆')).toEqual(
    expect.arrayContaining(['何佳怡看不到此事项，请更换审批人', '何佳怡看不到此事项，请调整签约人后重新发起']),
  )
})

test('what people have signed or decide on goes with its event, and each of them hears of it once', async () => {
  const { server } = team
  const { object } = await newContract('赵一帆')
  await call('赵一帆', codes.addSigners, { object, vars: { text: '', userList: users('孙浩然', '李晓明') } })
  await call('赵一帆', codes.sendConfirm, { object })
  await askForApproval('孙浩然')
  const application = { idCode: demoId(EventClass.Event, '采购申请') }
  moveEvent(server, application.idCode, { parent: eventRow(server, event.idCode), tenant: workspaceId('山岚设计') })
  expect(await call('李晓明', events.queryAgreements, { object: event })).toEqual([
    { name: '审批', count: 1 },
    { name: '申请', count: 1 },
    { name: '签约', count: 1 },
  ])
  // who deletes an application knows that it goes
  expect(await call('王雨桐', events.queryAgreements, { object: application })).toEqual([])

  const told = () => server.db.all<{ title: string }>('SELECT title FROM notices WHERE user = ?', personId('孙浩然'))
  const known = told().map(({ title }) => title)
  await call('李晓明', events.deleteEvent, { object: event })
  expect(told().filter(({ title }) => !known.includes(title))).toEqual([
    { title: '项目已删除：城南门店翻新；审批已删除：城南门店翻新；签约已删除：城南门店翻新' },
  ])
  expect(noticesOf('王雨桐')).toContain('申请已删除')
})

test('each signer puts away his own signed events', async () => {
  const vars = { idCode: '', from: 0, size: 10 }
  const titles = async (name: Name, code: typeof codes.querySigned) =>
    (await call(name, code, { vars })).map(({ main }) => main!.title)
  const [first, ...others] = await call('周敏', codes.querySigned, { vars })
  expect([first, ...others].map(row => row!.main!.title)).toEqual([
    '年度供应商评审',
    '官网与小程序改版',
    '仓库盘点与条码更换',
  ])
  await call('周敏', codes.archiveSigned, { object: { ...first! } })
  expect(await titles('周敏', codes.querySigned)).toHaveLength(2)
  expect(await titles('周敏', codes.querySignedFinished)).toEqual(['年度供应商评审'])
  expect(await titles('陈思远', codes.querySigned)).toContain('年度供应商评审')
  await call('周敏', codes.restoreSigned, { object: { ...first! } })
  expect(await titles('周敏', codes.querySigned)).toHaveLength(3)
})

test('an event is signed as it was when it was locked, until it is unlocked', async () => {
  const object = { idCode: demoId(EventClass.Event, '秋季新品发布会') }
  const vars = { text: '请确认', userList: users('李晓明', '王雨桐', '陈思远') }
  await expect(call('李晓明', codes.lockEvent, { object, vars })).rejects.toThrow('没有权限')
  await call('周敏', codes.lockEvent, { object, vars })
  const { classCodes, _lastSnapshot } = await call('李晓明', getEventSelf, { object })
  expect([classCodes!.includes(EventClass.Locked), isClass(_lastSnapshot, ContractState.Confirming)]).toEqual([
    true,
    true,
  ])

  // one of three has signed
  const list = team.server.db.get<{ content: string }>(
    'SELECT content FROM contentLinks WHERE event = ? AND kind = ?',
    _lastSnapshot!.idCode!,
    codes.CONFIRM_LIST,
  )!
  await call('李晓明', codes.confirmContract, { object: { idCode: list.content } })
  const now = await call('周敏', getEventSelf, { object })
  expect(isClass(now._lastSnapshot, ContractState.Confirming)).toBe(true)

  const offered = async () => {
    const actions = await call('周敏', queryAction, { object, group: GroupSovf.menu, tag: EventClass.Event })
    return actions.map(({ name }) => name)
  }
  // she isn't among the signers herself
  expect(await offered()).toContain('取消签约')
  // one that she only prepares changes nothing for those who are asked
  const next = await newContract('周敏', object)
  await call('周敏', codes.addSigners, { object: next.object, vars: { text: '', userList: users('王雨桐') } })
  await call('周敏', codes.unlockEvent, { object })
  expect(await offered()).not.toContain('取消签约')
  await expect(call('王雨桐', codes.confirmContract, { object: { idCode: list.content } })).rejects.toThrow(
    '签约已取消',
  )
  expect(isClass((await call('李晓明', getEventSelf, { object }))._lastSnapshot, ContractState.Confirming)).toBe(false)

  // what all have signed stands, though the event may change again
  await call('周敏', codes.lockEvent, { object, vars: { text: '', userList: users('李晓明') } })
  const { snapshot, content } = team.server.db.get<{ snapshot: string; content: string }>(
    'SELECT snapshot, content FROM contracts ORDER BY createTime DESC',
  )!
  await call('李晓明', codes.confirmContract, { object: { idCode: content } })
  await call('周敏', codes.unlockEvent, { object })
  const agreed = (await call('李晓明', getEventSelf, { object }))._lastSnapshot
  expect([agreed?.idCode, isClass(agreed, ContractState.Confirmed)]).toEqual([snapshot, true])
})

test('a contract that came back goes out about the event as it is by then, also to whoever had put that away', async () => {
  const shown = async () => (await call('李晓明', getEventSelf, { object: event }))._lastSnapshot!
  await call('李晓明', codes.lockEvent, { object: event, vars: { text: '', userList: users('孙浩然', '赵一帆') } })
  const snapshot = await shown()
  await remove('孙浩然', '李晓明')()
  expect(isClass(await shown(), ContractState.Preparing)).toBe(true)
  await call('李晓明', codes.unlockEvent, { object: event })
  await call('李晓明', setEventTitle, { object: { ...event, title: '城南二店' } })

  const { db } = team.server
  const { content } = db.get<{ content: string }>('SELECT content FROM contracts WHERE snapshot = ?', snapshot.idCode!)!
  await call('李晓明', codes.delSigners, { object: { idCode: content }, vars: { userList: users('孙浩然') } })
  db.insert('contractsPutAway', { user: personId('赵一帆'), event: event.idCode })
  await call('李晓明', codes.sendConfirm, { object: { idCode: content } })
  expect((await call('赵一帆', getSnapshotDetail, { object: snapshot })).title).toBe('城南二店')

  // one that is settled later hides nothing that still waits
  const next = await newContract('李晓明')
  await call('李晓明', codes.sendConfirm, { object: next.object })
  await call('李晓明', codes.confirmContract, { object: next.object })
  expect((await shown()).idCode).toBe(snapshot.idCode)
  const [first] = await call('赵一帆', codes.querySigned, { vars: { idCode: '', from: 0, size: 10 } })
  expect([first!.main!.title, isClass(first!.main, ContractState.Confirming)]).toEqual(['城南二店', true])
})

test('a contract that was left with nobody chosen goes when the next one is made', async () => {
  const { snapshot } = await newContract()
  const stands = () => !!team.server.db.get('SELECT 1 FROM events WHERE idCode = ?', snapshot.idCode)
  await newContract()
  expect(stands()).toBe(true)
  team.server.db.run('UPDATE contracts SET createTime = createTime - ? WHERE snapshot = ?', 2 * DAY, snapshot.idCode)
  await newContract()
  expect(stands()).toBe(false)
})

test('what was signed stands in the calendars of its signers, until its event is moved or all revoke it', async () => {
  const title = '交接'
  const day = dayOf(Date.now() + 20 * DAY)
  const memo = await call('李晓明', newMemo, { vars: { startDate: day } })
  await call('李晓明', setEventTitle, { object: { ...memo, title } })
  await call('李晓明', addEventMembers, { object: memo, vars: { members: users('赵一帆').map(user => ({ user })) } })
  team.server.db.run('UPDATE events SET public = 1 WHERE idCode = ?', memo.idCode)
  const { snapshot, object } = await newContract('李晓明', memo)
  await call('李晓明', codes.addSigners, { object, vars: { text: '', userList: users('孙浩然') } })
  await call('李晓明', codes.sendConfirm, { object })

  const seen = async (name: Name, date = day) => {
    const from = startOfDay(date)
    const vars = {
      beginDate: new Date(from).toISOString(),
      endDate: new Date(from + DAY).toISOString(),
      ownerIdCode: '',
    }
    const found = (await call(name, getRepeatSchedules, { vars })).filter(one => one.title === title)
    return found.map(({ main }) => [main!.idCode, main!.source?.idCode])
  }
  const [itself, copy] = [
    [memo.idCode, undefined],
    [snapshot.idCode, memo.idCode],
  ]
  const all = (date?: string) => Promise.all((['李晓明', '孙浩然', '赵一帆'] as const).map(name => seen(name, date)))
  await call('李晓明', codes.confirmContract, { object })
  expect(await all()).toEqual([[itself], [], [itself]])
  await call('孙浩然', codes.confirmContract, { object })
  expect(await all()).toEqual([[copy], [copy], [itself]])

  const later = new Date(startOfDay(day) + DAY + DAY / 2).toISOString()
  team.server.db.run('UPDATE events SET startTime = ?1, endTime = ?1 WHERE idCode = ?2', later, memo.idCode)
  expect(await all()).toEqual([[], [], []])
  expect(await all(dayOf(Date.parse(later)))).toEqual([[itself], [itself], [itself]])
  team.server.db.run('UPDATE contracts SET revokedTime = 1 WHERE content = ?', object.idCode)
  expect(await all(dayOf(Date.parse(later)))).toEqual([[itself], [], [itself]])
})
