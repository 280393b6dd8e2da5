import { expect, test } from 'vitest'
import { demoId } from '../server/demo/ids'
import { personId, workspaceId } from '../server/demo/people'
import { sharedEvent, shareId } from '../server/demo/shares'
import { run } from '../server/protocol'
import { newSession, signIn as letIn } from '../server/sessions'
import { addUser } from '../server/users'
import { EventClass } from '../src/model/eventClasses'
import { addEventMembersByRole } from '../src/model/members'
import { inviteMembers } from '../src/model/teams'
import {
  askForCode,
  expectPage,
  front,
  hear,
  openPhone,
  see,
  sentCode,
  serverRoot,
  signIn,
  tap,
  team,
  type,
  type Phone,
} from './harness'

/** What the boss does meanwhile. */
function boss() {
  const session = newSession(team(), 'boss')
  letIn(team(), session, personId('周敏'))
  return (code: string, idCode: string, vars: object) => run(team(), code, session, { object: { idCode }, vars })
}

test('a newcomer with a workspace of his own joins the firm, and finds there what he makes and is given', async () => {
  const user = addUser(team(), { account: '13911110001', name: '韩雪' })
  const phone = await openPhone()
  await signIn(phone, '13911110001')
  await tap(phone, '我的')
  await tap(phone, '新建工作间')
  await type(phone, '请输入...', '韩雪的工作间')
  await tap(phone, '确定')
  await expectPage(phone, 'DlgManageTeamMember')
  await phone.goBack()
  const addDate = async (title: string) => {
    await phone.getByLabel('新建日程').tap()
    if (title === '看场地') await tap(phone, '山岚设计')
    await type(phone, '标题', title)
    await tap(phone, '保存')
    await expectPage(phone, 'FrmEventDetail')
    await phone.goBack()
  }
  await tap(phone, '首页')
  await tap(phone, '日程')
  await addDate('买电脑')

  const act = boss()
  await tap(phone, '消息')
  await tap(phone, '通知')
  await see(phone, '暂无消息')
  // he looks there while he waits for it
  await act(inviteMembers, workspaceId('山岚设计'), { personList: [{ idCode: user.idCode }] })
  await tap(phone, '同意')
  await tap(phone, '确定')
  await see(phone, '已同意')
  await phone.goBack()
  await tap(phone, '首页')
  await addDate('看场地')

  await tap(phone, '项目')
  // open to the whole firm
  await see(phone, sharedEvent)
  const project = '2027 年度预算'
  await act(addEventMembersByRole, demoId(EventClass.Event, project), { members: [{ user }] })
  await see(phone, project)
})

test.each([
  ['whoever signs in', '13800000003', async () => {}],
  [
    'a newcomer',
    '13911110002',
    async (phone: Phone) => {
      await type(phone, '您的名称', '韩冰')
      await tap(phone, '我已阅读并同意')
      await tap(phone, '完成')
    },
  ],
])('an invitation’s link opens the app, which leads %s to where he is invited', async (_who, account, register) => {
  const url = new URL(`/kelbo/h5/?s=${shareId(sharedEvent)}`, serverRoot()).href
  const phone = await openPhone({}, { url })
  await askForCode(phone, account)
  await type(phone, '请输入验证码', await sentCode(account))
  await tap(phone, '提交验证码')
  await register(phone)
  await hear(phone, `已加入：${sharedEvent}`)
  await expectPage(phone, 'FrmEventDetail')
  expect(phone.url()).not.toContain('?s=')
  await front(phone).getByText(sharedEvent).first().waitFor()
  await phone.goBack()
  await expectPage(phone, 'FrmHome')
  await tap(phone, '项目')
  await see(phone, sharedEvent)
})
