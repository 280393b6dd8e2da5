import { expect, test } from 'vitest'
import { botLine } from '../server/features/ai/bot'
import {
  cutNetwork,
  expectPage,
  front,
  hear,
  openPhone,
  records,
  restoreNetwork,
  see,
  signIn,
  tap,
  type,
  type Phone,
} from './harness'

const EVENT = '秋季新品发布会'
async function openEvent(phone: Phone) {
  await tap(phone, EVENT)
  await see(phone, '现场彩排')
}
const useTool = async (phone: Phone, name: string) => {
  await front(phone).getByLabel('AI', { exact: true }).tap()
  await phone.locator('.tools').getByText(name).tap()
}

test('an assistant answers while one watches, asks back, and knows the talk the next time', async () => {
  const phone = await openPhone({ permissions: ['clipboard-write'] })
  await signIn(phone, '13800000001')
  await openEvent(phone)
  await useTool(phone, '问助手')
  await see(phone, '您好，我是智能助手')
  const { pace } = botLine
  botLine.pace = 3000
  await tap(phone, '现在进展怎么样？')
  await front(phone).locator('.cursor').waitFor()
  await tap(phone, '停止')
  botLine.pace = pace
  await see(phone, '已停止回答')

  botLine.trouble = 'broken'
  await front(phone).getByLabel('重新回答').tap()
  await see(phone, '回答中断了')
  await front(phone).getByLabel('重新回答').tap()
  await see(phone, '共有 6 项任务')
  await expect.poll(() => front(phone).locator('.ai-message').count()).toBe(2)

  await tap(phone, '帮我安排先做哪一项')
  await see(phone, '等待回复')
  await tap(phone, '媒体与嘉宾名单')
  await see(phone, '还没有完成')

  await phone.goBack()
  await cutNetwork(phone.context())
  await useTool(phone, '问助手')
  await see(phone, '共有 6 项任务')
  await front(phone).getByText('初始化出错，请检查配置').waitFor()
  await restoreNetwork(phone.context())
  await tap(phone, '重试')
  await type(phone, '请输入要发给智能助手的内容', '把任务导出成 CSV')
  await tap(phone, '发送')
  await tap(phone, '复制代码')
  await hear(phone, '复制成功')
  await front(phone).getByLabel('重新回答').waitFor()
  await type(phone, '请输入要发给智能助手的内容', '还有哪些任务没完成？')
  await phone.keyboard.press('Enter')
  await front(phone).locator('.ai-objects').getByText('产品体验区搭建').tap()
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '六个体验台')
})

test('an assistant also answers in a room that stands among the user’s others', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await openEvent(phone)
  await useTool(phone, '助手对话')
  await expectPage(phone, 'FrmMessageRoom')
  await front(phone).getByLabel('消息', { exact: true }).fill('现在进展怎么样？')
  await tap(phone, '发送')
  await see(phone, '共有 6 项任务')
  await phone.goBack()
  await phone.goBack()
  await tap(phone, '消息')
  await see(phone, `助手：${EVENT}`)
  await see(phone, `助手：${EVENT} 共有 6 项任务`)
})

test('drafts of tasks and checks are corrected and applied, and the event shows them', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await openEvent(phone)
  await useTool(phone, '规划助手')
  await phone.getByRole('checkbox', { name: '前一天检查' }).tap()
  await tap(phone, '每个阶段都要验收')
  await tap(phone, '开始分析')
  const draft = front(phone).getByLabel('分析结果')
  await draft.fill(`- 给供应商写感谢信\n${await draft.inputValue()}`)
  await tap(phone, '确认应用')
  await expectPage(phone, 'FrmEventDetail')
  await front(phone).getByText('给供应商写感谢信').waitFor()
  await tap(phone, '执行阶段')
  await front(phone).getByText('备用话筒电池 20 节').waitFor()
  await phone.goBack()

  await useTool(phone, '检查清单助手')
  await tap(phone, '只看还没完成的任务')
  await tap(phone, '开始分析')
  await tap(phone, '确认应用')
  await expectPage(phone, 'FrmEventDetail')
  await front(phone).getByText('媒体与嘉宾名单：有人负责，时间已定').waitFor()
})

test('a project is planned after another, and a text is written out where it stands', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await openEvent(phone)
  await useTool(phone, '规划助手')
  await tap(phone, '选择参考项目')
  await type(phone, '输入部分标题，筛选样例.', '门店')
  await phone.keyboard.press('Enter')
  await tap(phone, '城南门店翻新')
  await tap(phone, '开始分析')
  await tap(phone, '确认应用')
  await expectPage(phone, 'FrmEventDetail')
  await front(phone).getByText('水电改造验收').waitFor()
  await phone.goBack()

  await tap(phone, '客户服务手册 2.0')
  await tap(phone, '退换货流程说明')
  await tap(phone, '✨AI扩写')
  await see(phone, '扩写主题')
  await tap(phone, '开始分析')
  await see(phone, '确认应用')
  const write = (text: string) =>
    records().run(
      "UPDATE contentLinks SET data = json_set(data, '$.text', ?) WHERE title = '退换货流程说明'",
      JSON.stringify([{ content: `<p>${text}</p>`, text }]),
    )
  write('同事的话')
  await tap(phone, '确认应用')
  await see(phone, '原有内容在分析之后已被修改')
  await tap(phone, '取消')

  // he goes on another day with what he had begun
  await tap(phone, '上一步')
  await front(phone).getByLabel('其他要求').fill('写给新同事')
  await phone.reload()
  write('同事后来的话')
  await tap(phone, '项目')
  await tap(phone, '客户服务手册 2.0')
  await tap(phone, '退换货流程说明')
  await tap(phone, '✨AI扩写')
  await hear(phone, '已恢复未保存的内容')
  await tap(phone, '确认应用')
  await see(phone, '原有内容在分析之后已被修改')
  await tap(phone, '确定')
  await expectPage(phone, 'FrmEventDetail')
  await front(phone).getByText('下一步').waitFor()
})

test('a plan grows from a topic and chosen features', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await openEvent(phone)
  await useTool(phone, '智能规划')
  await tap(phone, '✨开始')
  await phone.getByRole('checkbox', { name: '时间安排' }).tap()
  await tap(phone, '🔥标签再挖掘')
  await phone.getByRole('checkbox', { name: '宣传推广' }).tap()
  await tap(phone, '✨开始规划')
  await see(phone, '✅应用规划')
  await tap(phone, '✅应用规划')
  await expectPage(phone, 'FrmEventDetail')
  await front(phone).getByText('宣传推广').waitFor()
})

test('reports on an event are kept, and can be read again', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await openEvent(phone)
  await useTool(phone, '汇报助手')
  await phone.getByRole('switch', { name: '定期汇报' }).tap()
  await tap(phone, '保存并分析')
  await hear(phone, '请选择汇报周期')
  await phone.getByRole('radio', { name: '每周一' }).tap()
  await tap(phone, '保存并分析')
  await see(phone, '项任务，完成')
  await tap(phone, '查看设置')
  await tap(phone, '只列出要点')
  await tap(phone, '保存并分析')
  await expect.poll(() => front(phone).getByText('进行中').count()).toBe(0)
  await tap(phone, '汇报时间:')
  await phone.locator('.van-action-sheet__item').last().tap()
  await front(phone).getByText('进行中').waitFor()
})

test('the assistant of a knowledge team knows the guide, and names templates that become projects', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000002')
  await tap(phone, '我的')
  await tap(phone, '服务号')
  await tap(phone, '🔍️ 搜索')
  await front(phone).getByRole('searchbox').fill('新手')
  await phone.keyboard.press('Enter')
  await tap(phone, '新手学堂')
  await front(phone).getByLabel('智能助手').tap()
  await tap(phone, '怎样把任务交给人？')
  await see(phone, '他名字旁的“待办”开关')
  await type(phone, '请输入要发给智能助手的内容', '有哪些模版可以用？')
  await tap(phone, '发送')
  await front(phone).locator('.ai-objects').getByText('新品发布').tap()
  await tap(phone, '应 用')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '撰写新闻稿与问答')
})
