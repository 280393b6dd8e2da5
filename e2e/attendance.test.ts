import { expect, test } from 'vitest'
import { offices } from '../server/demo/attendance'
import { personId } from '../server/demo/people'
import { noonOn } from '../server/testClock'
import { expectPage, front, hear, openPhone, records, see, signIn, tap, type, type Phone } from './harness'

const [{ latitude, longitude }] = offices as [(typeof offices)[number]]
const atOffice = { latitude, longitude }
/** some 11 km north of it */
const away = { latitude: latitude + 0.1, longitude }

async function open(account: string, entry: string, geolocation?: typeof atOffice) {
  const phone = await openPhone(geolocation && { geolocation, permissions: ['geolocation'] })
  await signIn(phone, account)
  await tap(phone, '我的')
  await tap(phone, '山岚设计')
  await tap(phone, '考勤')
  await tap(phone, entry)
  return phone
}
const button = (phone: Phone, name: string) => front(phone).getByRole('button', { name, exact: true })
const onMap = (phone: Phone, name: string) => front(phone).frameLocator('iframe').getByTitle(name)
const clocked = (name: string) =>
  records().get<Record<'clockInTime' | 'clockOutTime' | 'clockIn', unknown>>(
    'SELECT * FROM attendanceRecords WHERE user = ? ORDER BY day DESC',
    personId(name),
  )!

test('at the office one tap clocks in, however often it is repeated, and a later one out', async () => {
  const phone = await open('13800000001', '定点打卡', atOffice)
  await onMap(phone, '滨江总部').waitFor()
  await see(phone, '等待签到')
  await button(phone, '签到').dblclick()
  // the moment it stands there, since it rests for two seconds only
  await phone.waitForFunction(() => {
    const next = [...document.querySelectorAll('button')].find(({ innerText }) => innerText.trim() === '签退')
    next?.click()
    return !!next
  })
  await hear(phone, '已签到')
  await see(phone, '上班签到')
  expect(clocked('周敏')).toMatchObject({ clockInTime: expect.any(Number), clockOutTime: null })
  await button(phone, '签退').tap()
  await see(phone, '下班签退')
  expect(clocked('周敏').clockOutTime).toEqual(expect.any(Number))
})

test('far from every office a member clocks outside, and says why', async () => {
  const phone = await open('13800000002', '定点打卡', away)
  await expect.poll(() => button(phone, '不在考勤范围内').isDisabled()).toBe(true)
  await phone.goBack()
  await tap(phone, '外勤打卡')
  await onMap(phone, '我的位置').waitFor()
  await button(phone, '签到').tap()
  await hear(phone, '请输入情况说明')
  await type(phone, '请输入情况说明', '在客户现场安装')
  await button(phone, '签到').tap()
  await see(phone, '上班签到')
  expect(clocked('李晓明').clockIn).toContain('在客户现场安装')
})

test('without the permission to be located the member is told what to do', async () => {
  const phone = await open('13800000003', '定点打卡')
  await see(phone, '没有位置权限，请在浏览器的网站设置中允许使用位置')
  await phone.context().grantPermissions(['geolocation'])
  await phone.context().setGeolocation(atOffice)
  await tap(phone, '刷新')
  await onMap(phone, '我的位置').waitFor()
  // the line loses each answer: told of a failure, he would tap again, and out
  await phone.route(/record\.clockIn/, async route => {
    await route.fetch()
    await route.abort()
  })
  await button(phone, '签到').tap()
  await hear(phone, '已签到')
  // the second map left nothing behind that the back button would stop at
  await phone.goBack()
  await expectPage(phone, 'DlgManageTeamMember')
})

test('a forgotten day is fixed by a request, and stays for whoever only looked at one', async () => {
  const phone = await open('13800000002', '补卡')
  await see(phone, '考勤结论：未签退')
  await tap(phone, '申请补卡')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '补卡申请')
  await phone.goBack()
  await see(phone, '考勤结论：未签退')
  expect(records().all("SELECT 1 FROM events WHERE title LIKE '补卡申请%'")).toEqual([])

  await tap(phone, '申请补卡')
  await tap(phone, '提交')
  await tap(phone, '确定')
  await see(phone, '待处理:')
  await expect.poll(() => front(phone).getByText('提交', { exact: true }).count()).toBe(0)
  await phone.goBack()
  await see(phone, '没有需要补卡的记录')
})

test('whoever wants that is clocked by the app as soon as he opens it at the office', async () => {
  records().run('UPDATE attendanceGroups SET endsAt = 1440')
  noonOn(1)
  const phone = await openPhone({ geolocation: atOffice, permissions: ['geolocation'] })
  await signIn(phone, '13800000007')
  await see(phone, '已为您快速签到！')
  await phone.getByRole('alertdialog').getByLabel('关闭').tap()
  await expectPage(phone, 'FrmHome')
  expect(clocked('孙浩然').clockInTime).toEqual(expect.any(Number))
})
