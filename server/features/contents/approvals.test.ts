import { expect, test } from 'vitest'
import * as codes from '../../../src/model/approvals'
import { nodeUnderReview } from '../../../src/model/approvals'
import { bff } from '../../../src/model/codes'
import { ContentClass, EventClass, Visibility } from '../../../src/model/eventClasses'
import { getEventContentLinks, setLinkPrivate, setLinkTitle } from '../../../src/model/eventCodes'
import type { ContentLink } from '../../../src/model/events'
import { isClass } from '../../../src/model/objects'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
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
  return { live, object, ask, start: () => call('赵一帆', codes.startApproval, { object, vars: { remark: '请审批' } }) }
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

test('the words prepared for a request are those that it begins with', async () => {
  const object = (await call('赵一帆', addContent, { object: project })).content!
  await call('李晓明', codes.setSendRemark, { vars: { object, sendRemark: '请核对预算' } })
  await call('赵一帆', codes.createApproval, { vars: { durationEvent: project, approveContent: object } })
  await expect(call('李晓明', codes.setSendRemark, { vars: { object, sendRemark: '改' } })).rejects.toThrow('没有权限')
  expect((await see('李晓明', object.idCode)).sendRemark).toBe('请核对预算')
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
