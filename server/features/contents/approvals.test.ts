import { expect, test } from 'vitest'
import * as codes from '@/model/approvals'
import { nodeUnderReview } from '@/model/approvals'
import { bff } from '@/model/codes'
import { ContentClass, EventClass, MemberClass, Visibility } from '@/model/eventClasses'
import {
  applyTemplateInfo,
  deleteContent,
  finishEvent,
  getEventContentLinks,
  getEventDetail,
  getEventSelf,
  newEvent,
  saveEventContent,
  setCheckItem,
  setEventTitle,
  setLinkPrivate,
  setLinkTitle,
} from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { setFee } from '@/model/fees'
import { removeEventMembers } from '@/model/members'
import { copyEvents } from '@/model/moving'
import { isClass } from '@/model/objects'
import { addTemplate, getEditingVersion, publishTemplate, setTemplate } from '@/model/templates'
import { deleteEntry, prepareEntry, saveEntry, type FinanceContent } from '@/model/finance'
import { FormClass } from '@/model/forms'
import { castVote, getVote, type VoteContent } from '@/model/votes'
import { addWorkloadDetail } from '@/model/workload'
import { demoId } from '../../demo/ids'
import { personId, workspaceId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'
import { addUser } from '../../users'
import { addContent as addLink } from '../events/write'

const team = startTeam()
const { call } = team
const project = { idCode: demoId(EventClass.Event, '城南门店翻新') }
const addContent = bff<void, ContentLink>('kelbo.base.settings.bff.content.addApproveContent')
const see = (name: Name, idCode: string) => call(name, codes.getApproval, { object: { idCode } })

/** The request's content in the live event and in the snapshot that was made for it. */
async function newRequest(...approvers: Name[]) {
  const live = (await call('赵一帆', addContent, { object: project })).content!.idCode
  await call('赵一帆', setLinkTitle, { object: { idCode: live }, vars: { title: live } })
  const snapshot = await call('赵一帆', codes.createApproval, {
    vars: { durationEvent: project, approveContent: { idCode: live } },
  })
  const { contentLinks } = await call('赵一帆', getEventContentLinks, { object: snapshot })
  // the request itself is no frozen copy, and there is none of it
  const [link, ...others] = contentLinks.filter(one => one.contentClassCode === codes.APPROVAL && one.title === live)
  expect([isClass(link, ContentClass.SnapshotLink), others]).toEqual([false, []])
  const object = { idCode: link!.content!.idCode }
  const ask = (name: Name) =>
    call('赵一帆', codes.addApprover, { object, vars: { index: 0, user: { idCode: personId(name) } } })
  for (const name of approvers) await ask(name)
  return {
    live,
    snapshot,
    object,
    ask,
    start: () => call('赵一帆', codes.startApproval, { object, vars: { remark: '请审批' } }),
  }
}

/** A form of the project that is filled in on its web page. */
function formRows() {
  const { db } = team.server
  const form = db.get<{ idCode: string }>('SELECT idCode FROM forms WHERE isList = 1')!.idCode
  const { content } = addLink(team.server, {
    event: project.idCode,
    kind: FormClass.Content,
    creator: personId('赵一帆'),
    title: '回访',
  })
  const fill = (client: string) =>
    db.run(
      'UPDATE contentLinks SET data = ? WHERE content = ?',
      JSON.stringify({ form, fieldsInfo: { rows: [{ client }] } }),
      content,
    )
  fill('当时')
  return { fill }
}

async function decide(name: Name, object: { idCode: string }, code: typeof codes.passNode) {
  const node = nodeUnderReview(await see(name, object.idCode))!
  await call(name, code, { object: node, vars: { remark: '好' } })
}
const states = async (idCode: string) =>
  (await see('李晓明', idCode)).approveNodes!.map(({ state, passed }) => [state, passed])

const listed = async (name: Name, list: typeof codes.approvedList) =>
  (await call(name, list, { vars: { offset: 0, limit: 10 } })).map(({ idCode }) => idCode)
const waiting = (name: Name) => listed(name, codes.approvingList)

test('approvers are asked one after the other, and again from the one who sent it back', async () => {
  const { live, object, start } = await newRequest('李晓明', '孙浩然')
  expect(await see('赵一帆', object.idCode)).toMatchObject({ canSet: true, canStart: true, canApprove: false })
  await start()
  expect(await states(live)).toEqual([
    [0, false],
    [-1, false],
  ])
  expect([await waiting('李晓明'), await waiting('孙浩然')]).toEqual([[live], []])
  expect(await see('赵一帆', object.idCode)).toMatchObject({ canSet: false, canStart: false, readonly: true })
  await expect(decide('孙浩然', object, codes.passNode)).rejects.toThrow('没有权限')
  await decide('李晓明', object, codes.passNode)
  await decide('孙浩然', object, codes.denyNode)
  await start()
  expect(await states(live)).toEqual([
    [1, true],
    [0, false],
  ])
  await decide('孙浩然', object, codes.passNode)
  const done = await see('赵一帆', live)
  expect(done).toMatchObject({ canSet: false, canStart: false })
  expect([await waiting('李晓明'), await waiting('孙浩然')]).toEqual([[], []])
  expect(await listed('孙浩然', codes.approvedList)).toEqual([live])
  expect(await listed('赵一帆', codes.myApprovals)).toEqual([live])
  expect(done.approveLogs!.map(({ actionType }) => actionType)).toEqual([0, 1, -1, 0, 1])
})

test('what is sent is the event as it is then, and whoever passed something else is asked again', async () => {
  const { live, snapshot, object, start } = await newRequest('李晓明', '孙浩然')
  const text = async () => (await call('李晓明', getEventSelf, { object: snapshot })).content!.text
  await start()
  await decide('李晓明', object, codes.passNode)
  await decide('孙浩然', object, codes.denyNode)
  await call('赵一帆', saveEventContent, { object: project, vars: { content: { text: '预算减到 6,000 元' } } })
  expect(await text()).not.toContain('6,000')
  await start()
  expect(await text()).toContain('6,000')
  expect(await states(live)).toEqual([
    [0, false],
    [-1, false],
  ])
})

async function newMoney() {
  const addFinance = bff<void, ContentLink>('kelbo.base.settings.bff.content.addFinanceContent')
  const money = { idCode: (await call('赵一帆', addFinance, { object: project })).content!.idCode }
  return async (value: number, remark = '') => {
    const object = await call('赵一帆', prepareEntry, { vars: { object: money } })
    const vars = { object, value, isPay: true, remark, createTime: new Date().toISOString() }
    await call('赵一帆', saveEntry, { vars })
    return object
  }
}

test('who passed an expense is asked about another one of the same amount', async () => {
  const spend = await newMoney()
  const lamps = await spend(5000, '灯具')
  const { live, object, start } = await newRequest('李晓明', '孙浩然')
  await start()
  await decide('李晓明', object, codes.passNode)
  await decide('孙浩然', object, codes.denyNode)
  await call('赵一帆', deleteEntry, { vars: { object: lamps } })
  await spend(5000, '酒店')
  await start()
  expect((await states(live))[0]).toEqual([0, false])
})

test('nobody passes a request that was sent anew since he opened it', async () => {
  const { object, start } = await newRequest('李晓明')
  await start()
  const { approveNodes, sendTime } = await see('李晓明', object.idCode)
  await decide('李晓明', object, codes.denyNode)
  await start()
  const pass = call('李晓明', codes.passNode, { object: approveNodes![0], vars: { remark: '好', sendTime } })
  await expect(pass).rejects.toThrow('申请已重新发起，请查看后再处理')
  await decide('李晓明', object, codes.passNode)
})

test('what is asked about keeps its expenses and its form, and nothing leads from there to today’s', async () => {
  const spend = await newMoney()
  const form = formRows()
  await spend(40)
  const { snapshot } = await newRequest('李晓明')
  await spend(60)
  form.fill('今天')
  const { contentLinks } = await call('李晓明', getEventContentLinks, { object: snapshot })
  const frozen = (title: string) => contentLinks.find(link => link.title === title)!.content!
  const { finance, details } = (frozen('资金') as { data?: FinanceContent }).data!
  expect([finance!.paySum, details!.entries.map(({ value }) => value)]).toEqual([40, [40]])

  const address = new URL('/kelbo-webdesktop/', team.url)
  const { idCode } = frozen('回访')
  address.searchParams.set('body', JSON.stringify({ object: { idCode }, token: team.tokenOf('赵一帆') }))
  const page = await (await fetch(address)).text()
  expect([page.includes('当时'), /今天|添加|修改/.test(page)]).toEqual([true, false])
})

test('who passed a request isn’t asked again because people go on working and voting', async () => {
  const { live, object, start } = await newRequest('李晓明', '孙浩然')
  const { db } = team.server
  const find = (title: string) => {
    const { content } = db.get<{ content: string }>('SELECT content FROM contentLinks WHERE title = ?', title)!
    return { idCode: content }
  }
  const askAgain = async () => {
    await decide('孙浩然', object, codes.denyNode)
    await start()
    return (await states(live))[0]
  }
  await start()
  await decide('李晓明', object, codes.passNode)

  const vote = (await call('李晓明', getVote, { object: find('吧台台面选哪种？') })) as VoteContent
  await call('李晓明', castVote, { object: vote, vars: { options: [vote.options![0]!] } })
  const report = { idCode: '', owner: find('外墙涂刷'), amount: 9 }
  await call('李晓明', addWorkloadDetail, { object: report.owner, vars: report })
  const items = db.all<{ idCode: string; event: string | null }>(
    "SELECT idCode, event FROM listItems WHERE title = '消防通道无遮挡' OR event IN (SELECT idCode FROM events WHERE title = '水电改造验收')",
  )
  await call('李晓明', setCheckItem, { object: items.find(({ event }) => !event)!, vars: { state: 1 } })
  await call('李晓明', finishEvent, { object: { idCode: items.find(({ event }) => event)!.event! } })
  expect(await askAgain()).toEqual([1, true])

  const fee = { ...find('复业前保洁'), total: 9, unit: '元', precision: 2 }
  await call('李晓明', setFee, { object: fee, vars: fee })
  expect(await askAgain()).toEqual([0, false])
})

test('who is still to decide can’t be taken out, and who has left is replaced while the others are asked', async () => {
  const { live, object, start } = await newRequest('孙浩然', '李晓明')
  await start()
  const members = (name: Name) => ({ object: project, vars: { members: [{ user: { idCode: personId(name) } }] } })
  await expect(call('李晓明', removeEventMembers, members('孙浩然') as never)).rejects.toThrow('审批正等待该成员处理')
  const nodes = async () => (await see('赵一帆', object.idCode)).approveNodes!
  const replace = async (name: Name, by: Name = '赵一帆') =>
    call(by, codes.replaceApprover, { object: (await nodes())[0]!, vars: { user: { idCode: personId(name) } } })
  await expect(replace('李晓明')).rejects.toThrow('只能更换无法审批的人')

  team.server.db.run('DELETE FROM eventMembers WHERE event = ? AND user = ?', project.idCode, personId('孙浩然'))
  expect(await nodes()).toMatchObject([{ obstacle: '看不到此内容', canReplace: true }, { state: -1 }])
  await expect(replace('李晓明', '李晓明')).rejects.toThrow('只能更换无法审批的人')
  await expect(replace('何佳怡')).rejects.toThrow('何佳怡')
  await replace('李晓明')
  expect(await waiting('李晓明')).toEqual([live])
})

test('what already waited for somebody who had left goes back to its applicant', async () => {
  const { object, start } = await newRequest('孙浩然')
  await start()
  team.server.db.run('DELETE FROM eventMembers WHERE event = ? AND user = ?', project.idCode, personId('孙浩然'))
  team.server.db.run("DELETE FROM upgrades WHERE name LIKE 'requests of%'")
  await team.restart()
  expect(await see('赵一帆', object.idCode)).toMatchObject({ canStart: true })
  expect(await listed('孙浩然', codes.approvedList)).toEqual([])
})

test('who has a request open that is withdrawn hears so', async () => {
  const { live, object, start } = await newRequest('李晓明')
  await start()
  const node = nodeUnderReview(await see('李晓明', object.idCode))!
  await call('赵一帆', deleteContent, { object: { idCode: live } })
  await expect(call('李晓明', codes.passNode, { object: node, vars: { remark: '' } })).rejects.toThrow('申请已撤回')
  expect(await see('李晓明', object.idCode)).toMatchObject({ canApprove: false, approveNodes: [] })
})

test('who is added last is asked last, whoever was taken out before', async () => {
  const { object } = await newRequest('周敏', '孙浩然', '李晓明')
  for (const node of (await see('赵一帆', object.idCode)).approveNodes!.slice(0, 2))
    await call('赵一帆', codes.delApprover, { object: node, vars: node })
  await call('赵一帆', codes.addApprover, { object, vars: { index: 2, user: { idCode: personId('孙浩然') } } })
  expect((await see('赵一帆', object.idCode)).approveNodes!.map(({ user }) => user?.name)).toEqual(['李晓明', '孙浩然'])
})

test('a request that was sent back isn’t passed by taking out who did that', async () => {
  const { object, start } = await newRequest('李晓明', '孙浩然')
  await start()
  await decide('李晓明', object, codes.passNode)
  await decide('孙浩然', object, codes.denyNode)
  const [, node] = (await see('赵一帆', object.idCode)).approveNodes!
  await call('赵一帆', codes.delApprover, { object: node, vars: node })
  expect(await see('赵一帆', object.idCode)).toMatchObject({ canSet: true, canStart: true })
  await expect(start()).rejects.toThrow('请先添加审批人')
})

test('a template names anybody of the workspace, who reads what is made from it', async () => {
  const tenant = { idCode: workspaceId('山岚设计') }
  const info = await call('周敏', addTemplate, { vars: { _tenant: tenant } })
  await call('周敏', setTemplate, { vars: { ...info, title: '付款' } })
  const version = await call('周敏', getEditingVersion, { object: info })
  const object = (await call('周敏', addContent, { object: version })).content!
  const ask = (idCode: string) => call('周敏', codes.addApprover, { object, vars: { index: 0, user: { idCode } } })
  await ask(personId('何佳怡'))
  await expect(ask(addUser(team.server, { account: '13700000099', name: '外人' }).idCode)).rejects.toThrow('外人')
  await call('周敏', publishTemplate, { object: info })

  const made = await call('赵一帆', newEvent, { vars: { _tenant: tenant } })
  await call('赵一帆', applyTemplateInfo, { vars: { object: made, templateInfo: info } })
  const { contentLinks, members } = await call('何佳怡', getEventDetail, { object: made })
  const roles = members!.map(({ user, classCodes }) => [user.name, classCodes!.includes(MemberClass.Observer)])
  expect(roles).toEqual([
    ['赵一帆', false],
    ['何佳怡', true],
  ])
  const content = contentLinks!.find(({ contentClassCode }) => contentClassCode === codes.APPROVAL)!.content!
  await call('赵一帆', codes.createApproval, { vars: { durationEvent: made, approveContent: content } })
  const start = () => call('赵一帆', codes.startApproval, { object: content, vars: { remark: '请审批' } })
  team.server.db.run('DELETE FROM eventMembers WHERE event = ? AND user = ?', made.idCode, personId('何佳怡'))
  await expect(start()).rejects.toThrow('何佳怡')
  team.server.db.run('UPDATE approveNodes SET user = ? WHERE content = ?', personId('赵一帆'), content.idCode)
  await start()
  expect(await waiting('赵一帆')).toEqual([content.idCode])
})

test('the words prepared for a request are those that it begins with', async () => {
  const object = (await call('赵一帆', addContent, { object: project })).content!
  await call('李晓明', codes.setSendRemark, { vars: { object, sendRemark: '请核对预算' } })
  await call('赵一帆', codes.createApproval, { vars: { durationEvent: project, approveContent: object } })
  await expect(call('李晓明', codes.setSendRemark, { vars: { object, sendRemark: '改' } })).rejects.toThrow('没有权限')
  expect((await see('李晓明', object.idCode)).sendRemark).toBe('请核对预算')
  await call('赵一帆', codes.setSendRemark, { vars: { object, sendRemark: '请核对新预算' } })
  const target = await call('赵一帆', newEvent, { vars: {} })
  await call('赵一帆', copyEvents, { target, copyList: [project] })
  const copied = team.server.db.all<{ content: string }>(
    'SELECT content FROM contentLinks JOIN events ON events.idCode = event WHERE events.parent = ? AND kind = ?',
    target.idCode,
    codes.APPROVAL,
  )
  const remarks = await Promise.all(copied.map(async ({ content }) => (await see('赵一帆', content)).sendRemark))
  expect(remarks).toContain('请核对新预算')
  expect(remarks).not.toContain('请核对预算')
})

test('a request waits for nobody who can’t see it any more', async () => {
  const { live, start } = await newRequest('李晓明')
  await start()
  const share = (isPrivate: number) =>
    call('赵一帆', setLinkPrivate, { object: { idCode: live }, vars: { isPrivate, whiteList: [] } })
  await share(Visibility.Private)
  expect(await waiting('李晓明')).toEqual([])
  await share(Visibility.Public)
  expect(await waiting('李晓明')).toEqual([live])
})

test('who asked for something finds it by the name that it had while he could see it', async () => {
  const { object, start } = await newRequest('李晓明')
  await start()
  await decide('李晓明', object, codes.passNode)
  const members = [{ user: { idCode: personId('赵一帆') } }]
  await call('李晓明', removeEventMembers, { object: project, vars: { members } })
  await call('李晓明', setEventTitle, { object: { ...project, title: '机密' } })
  const [mine] = await call('赵一帆', codes.myApprovals, { vars: { offset: 0, limit: 10 } })
  expect(mine!._devent!.title).toBe('城南门店翻新')
})

test('only the applicant changes a request, and asks only those who see it', async () => {
  const { object, ask, start } = await newRequest()
  await expect(start()).rejects.toThrow('请先添加审批人')
  await expect(ask('何佳怡')).rejects.toThrow('审批人看不到此内容')
  await ask('李晓明')
  const [node] = (await see('李晓明', object.idCode)).approveNodes!
  await expect(call('李晓明', codes.delApprover, { object: node, vars: node })).rejects.toThrow('没有权限')
  await call('赵一帆', codes.delApprover, { object: node, vars: node })
  expect((await see('赵一帆', object.idCode)).approveNodes).toEqual([])
})
