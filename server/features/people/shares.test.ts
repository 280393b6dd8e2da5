/*
 * Follows invitation codes from the sharing call to whoever applies them, for events, teams and
 * single people. The tests check who may make a code, whom it lets in, when it stops working, and
 * how its poster changes. Rights are often altered directly in the database to reach a state
 * quickly. The server is shared by the whole file, so members and codes left by one test are there
 * for the next.
 */
import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { getEventDetail } from '@/model/eventCodes'
import { countLearners } from '@/model/knowledge'
import { addEventMembers, removeEventMembers } from '@/model/members'
import { queryNotices } from '@/model/messages'
import { addPartner } from '@/model/partners'
import * as codes from '@/model/shares'
import { getMyTeams, removeMembers } from '@/model/teams'
import { demoId } from '../../demo/ids'
import { personId, workspaceId } from '../../demo/people'
import { serviceTeam } from '../../demo/services'
import { sharedEvent, shareId } from '../../demo/shares'
import { startTeam, type Name } from '../../testTeam'
import { join } from './teams'

const team = startTeam()
const eventOf = (title: string) => ({ idCode: demoId(EventClass.Event, title) })
const apply = (name: Name, object: object) => team.call(name, codes.applyShareCode, { object })
const VOID = { message: '邀请码已失效' }

test('a code lets its finder into the one event that it was made for, as long as its sharer may', async () => {
  const object = eventOf('2027 年度预算')
  // Being able to name the event isn't enough: sharing needs the right to add members.
  await expect(team.call('李晓明', codes.shareEvent, { object })).rejects.toThrow('没有权限')
  const share = await team.call('周敏', codes.shareEvent, { object, vars: { title: '一起来' } })
  expect(share).toMatchObject({ classCodes: [codes.SHARE], title: '一起来', remark: '2027 年度预算' })

  await expect(team.call('何佳怡', getEventDetail, { object })).rejects.toThrow()
  // a record from the clipboard may have been written by anybody
  const forged = { ...share, kind: 'event', target: eventOf('校园招聘：设计与工程岗位').idCode, sharer: '' }
  // Only the code's id counts. The forged target and empty sharer are ignored, and he lands in the
  // event stored with the share.
  expect(await apply('何佳怡', forged)).toMatchObject({ object, enterField: true })
  // This was refused before the code was applied, so passing now shows that he really became a
  // member.
  await team.call('何佳怡', getEventDetail, { object })

  // With no owner left, the sharer may not add members any more. The share's row still stands, yet
  // the code counts as void.
  team.server.db.run('UPDATE eventMembers SET owner = 0 WHERE event = ?', object.idCode)
  expect(await apply('孙浩然', { s: share.idCode })).toEqual(VOID)
  expect(await apply('孙浩然', {})).toEqual(VOID)
})

test('whoever was taken out comes back by a newer code alone, and whoever left by himself by the old one', async () => {
  const event = eventOf('2027 年度预算')
  const workspace = { idCode: workspaceId('采购与供应') }
  // The first name is who acts, the second who goes; the same name twice means leaving by himself.
  const leave = (who: Name, name: Name) => {
    const members = [{ user: { idCode: personId(name) } }]
    return Promise.all([
      team.call(who, removeEventMembers, { object: event, vars: { members } }),
      team.call(who, removeMembers, { object: workspace, vars: { teamMemberList: members } }),
    ])
  }
  team.server.db.run('UPDATE teams SET creator = ? WHERE idCode = ?', personId('周敏'), workspace.idCode)
  // Makes all members of the workspace administrators, so that 周敏 may both share it and take
  // people out.
  team.server.db.run('UPDATE teamMembers SET leader = 1 WHERE team = ?', workspace.idCode)
  const share = () =>
    Promise.all([
      team.call('周敏', codes.shareEvent, { object: event }),
      team.call('周敏', codes.shareTeam, { object: workspace }),
    ])
  // Codes are applied one after another, so the replies come in a fixed order: event first, then
  // workspace.
  const come = async (shares: { idCode: string }[]) => {
    const replies = []
    for (const { idCode } of shares) replies.push((await apply('孙浩然', { s: idCode })).message)
    return replies
  }
  const joined = ['已加入：2027 年度预算', '已加入工作间：采购与供应']
  const old = await share()
  // He goes out of the workspace first, so that the code has somebody to take in.
  await team.call('孙浩然', removeMembers, {
    object: workspace,
    vars: { teamMemberList: [{ user: { idCode: personId('孙浩然') } }] },
  })
  expect(await come(old)).toEqual(joined)
  await leave('孙浩然', '孙浩然')
  // Whoever left by himself isn't entered in sharesEnded, so the old codes still work.
  expect(await come(old)).toEqual(joined)
  const notices = await team.call('周敏', queryNotices, { vars: {} })
  expect(notices.map(({ message }) => message.pushTitle)).toContain('孙浩然 凭您的邀请码加入了：2027 年度预算')

  // Now somebody else takes him out, which bars him from the codes that stand at that moment.
  await leave('周敏', '孙浩然')
  expect(await come(old)).toEqual(Array(2).fill(expect.stringContaining('您已被移出')))
  // taken in again he is one of them as before
  const members = [{ user: { idCode: personId('孙浩然') } }]
  // Being added again fires the triggers that delete his entries, for the event by a new member
  // row and for the workspace by joining. The old codes then work once more after he leaves by
  // himself.
  await team.call('周敏', addEventMembers, { object: event, vars: { members } })
  join(team.server, workspace.idCode, personId('孙浩然'))
  await leave('孙浩然', '孙浩然')
  expect(await come(old)).toEqual(joined)

  await leave('周敏', '孙浩然')
  // As long as a share stands, sharing again returns the same one. The old codes have to be voided
  // to get new ones, which he isn't barred from.
  for (const object of old) await team.call('周敏', codes.disableShare, { object })
  expect(await come(await share())).toEqual(joined)

  team.server.db.run(
    `UPDATE events SET more = '{"templateSettings":{"noSetMember":true}}' WHERE idCode = ?`,
    event.idCode,
  )
  const { idCode } = team.server.db.get<{ idCode: string }>(
    'SELECT idCode FROM shares WHERE target = ? AND voided = 0',
    event.idCode,
  )!
  // An event with fixed members gets a reply of its own instead of the one for void codes.
  expect(await apply('王雨桐', { s: idCode })).toEqual({ message: '此事项不能添加成员' })
})

test('a poster and the end of a code are up to its owner', async () => {
  const first = await team.call('王雨桐', codes.shareMyself)
  const saved = { ...first, remark: '扫一扫', settings: { ...first.settings, backgroundColor: 'navy' } }
  // Another person's code is refused in the words used for one that doesn't exist.
  await expect(team.call('周敏', codes.saveShareSettings, { object: first, vars: saved })).rejects.toThrow('不存在')
  await expect(team.call('周敏', codes.disableShare, { object: first })).rejects.toThrow('不存在')
  await team.call('王雨桐', codes.saveShareSettings, { object: saved, vars: saved })
  // The poster was edited, so the remark sent along is ignored and the saved one comes back whole.
  expect(await team.call('王雨桐', codes.shareMyselfWithSettings, { remark: '默认' })).toEqual(saved)

  await team.call('王雨桐', codes.disableShare, { object: first })
  expect(await apply('周敏', { s: first.idCode })).toEqual(VOID)
  // With the old share voided, a new row is made from the default texts and the given remark.
  const next = await team.call('王雨桐', codes.shareMyselfWithSettings, { remark: '默认' })
  expect(next).toMatchObject({ remark: '默认', summary: '【王雨桐】邀请你一起Vantrel。' })
  expect(next.idCode).not.toBe(first.idCode)
})

test('a poster that nobody edited says what its event is called now', async () => {
  const object = eventOf('2027 年度预算')
  const remark = async () => (await team.call('周敏', codes.shareEvent, { object })).remark
  const rename = (title: string) =>
    team.server.db.run('UPDATE events SET title = ? WHERE idCode = ?', title, object.idCode)
  expect(await remark()).toBe('2027 年度预算')
  rename('2028 年度预算')
  expect(await remark()).toBe('2028 年度预算')

  const share = await team.call('周敏', codes.shareEvent, { object })
  // Saving marks the poster as edited, so the next rename no longer reaches it and the remark
  // stays at '2028 年度预算'.
  await team.call('周敏', codes.saveShareSettings, { object: share, vars: { ...share, title: '一起来' } })
  rename('预算')
  expect(await remark()).toBe('2028 年度预算')
})

test('a partner request waits once, and is answered by becoming partners', async () => {
  const ask = (phone: string) => team.call('陈思远', addPartner, { vars: { friend: { phone } } })
  const states = () =>
    team.server.db
      .all<{ state: number }>('SELECT state FROM partnerRequests WHERE sender = ?', personId('陈思远'))
      .map(({ state }) => state)
  await expect(ask('13900000000')).rejects.toThrow('该用户尚未注册')
  await expect(ask('13700000021')).rejects.toThrow('该用户尚未注册')
  await expect(ask('13800000003')).rejects.toThrow('不能添加自己为伙伴')
  await ask('13800000002')
  // The second request meets the open first one and is dropped, so there is one row in state 0.
  await ask('13800000002')
  expect(states()).toEqual([0])

  const code = { s: shareId('李晓明') }
  expect(await apply('李晓明', code)).toEqual({ message: '这是您自己的邀请码' })
  // 陈思远 had asked and now uses the other's code. They become partners at once, which also answers
  // his request: its state goes from 0 to 1.
  expect(await apply('陈思远', code)).toMatchObject({
    message: '已和李晓明成为伙伴',
    object: { idCode: personId('李晓明') },
  })
  const [notice] = await team.call('李晓明', queryNotices, { vars: {} })
  expect(notice!.message.pushTitle).toBe('陈思远 凭您的邀请码成为您的伙伴')
  expect(states()).toEqual([1])
  await expect(ask('13800000002')).rejects.toThrow('你们已经是伙伴了')
})

test('a workspace’s code makes members as long as its sharer may take them in, a service account’s makes followers', async () => {
  const object = { idCode: workspaceId('人力资源') }
  await expect(team.call('何佳怡', codes.shareTeam, { object })).rejects.toThrow('只有管理员')
  const { idCode } = await team.call('林可欣', codes.shareTeam, { object })
  expect(await apply('李晓明', { s: idCode })).toMatchObject({ message: '已加入工作间：人力资源', object })
  expect((await team.call('李晓明', getMyTeams)).map(({ name }) => name)).toContain('人力资源')
  // Taking away the administrator's role ends what the code can do, though nobody voided it.
  team.server.db.run('UPDATE teamMembers SET leader = 0 WHERE team = ?', object.idCode)
  expect(await apply('王雨桐', { s: idCode })).toEqual(VOID)

  const service = { idCode: serviceTeam }
  const count = async () => (await team.call('赵一帆', countLearners, { vars: { _tenant: service } })).learner0Count
  const before = await count()
  const code = await team.call('赵一帆', codes.shareTeam, { object: service })
  expect(await apply('王雨桐', { s: code.idCode })).toMatchObject({ object: service, enterField: true })
  expect(await count()).toBe(before + 1)
  // A follower is counted as a learner but isn't a member, so the service team doesn't appear
  // among his teams.
  expect((await team.call('王雨桐', getMyTeams)).map(row => row.idCode)).not.toContain(serviceTeam)
  expect(await apply('陈思远', { s: shareId(sharedEvent) })).toMatchObject({ object: eventOf(sharedEvent) })
})
