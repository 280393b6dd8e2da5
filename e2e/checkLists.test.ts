import { expect, test } from 'vitest'
import { expectPage, frame, front, hear, openPhone, records, see, signIn, tap, type, type Phone } from './harness'

const open = async (account: string) => {
  const phone = await openPhone()
  await signIn(phone, account)
  await tap(phone, '秋季新品发布会')
  await see(phone, '前一天检查')
  return phone
}
const lines = (phone: Phone, title: string) => frame(phone, title).locator('.check-item').allInnerTexts()
const expectLines = (phone: Phone, title: string) => expect.poll(() => lines(phone, title))
/** A task's own box stands above, in its task list. */
const line = (phone: Phone, title: string) => front(phone).getByRole('checkbox', { name: title }).last()
const isTicked = (phone: Phone, title: string) => expect.poll(() => line(phone, title).getAttribute('aria-checked'))

test('a new list is written line by line, ticked, sorted and shortened, and a colleague sees it', async () => {
  const phone = await open('13800000001')
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText('检查清单').tap()
  // the first line waits for its words
  for (const title of ['签到台电源', '备用横幅']) {
    await type(phone, '请输入...', title)
    await tap(phone, '继续添加')
    await expect.poll(() => phone.getByPlaceholder('请输入...').inputValue()).toBe('')
  }
  await type(phone, '请输入...', '急救包')
  // what was typed counts when the editor is left
  await phone.goBack()
  await expectLines(phone, '检查清单').toEqual(['签到台电源', '备用横幅', '急救包'])

  await line(phone, '备用横幅').tap()
  await see(phone, '1/3')
  const colleague = await open('13800000002')
  await isTicked(colleague, '备用横幅').toBe('true')

  const choose = async (title: string, entry: string) => {
    await tap(phone, title)
    await phone.getByLabel('更多操作').tap()
    await tap(phone, entry)
  }
  await choose('急救包', '上移')
  await phone.goBack()
  await expectLines(phone, '检查清单').toEqual(['签到台电源', '急救包', '备用横幅'])
  await choose('签到台电源', '删除')
  await see(phone, '确定要删除 签到台电源 吗?')
  await tap(phone, '取消')
  await phone.getByLabel('更多操作').tap()
  await tap(phone, '删除')
  await tap(phone, '确定')
  await expectLines(phone, '检查清单').toEqual(['急救包', '备用横幅'])
  await front(colleague).getByLabel('刷新').tap()
  await expectLines(colleague, '检查清单').toEqual(['急救包', '备用横幅'])
})

test('what was saved when the phone closed the app is there once, although its user writes it again', async () => {
  const phone = await open('13800000003')
  const add = async () => {
    await tap(phone, '前一天检查')
    await frame(phone, '前一天检查').locator('.list-foot-add').tap()
    await type(phone, '请输入...', '热水壶')
    await phone.goBack()
  }
  const saved = () => records().all("SELECT 1 FROM listItems WHERE title = '热水壶'").length
  await phone.route(/checkItem\.add/, async route => void (await route.fetch()))
  await add()
  await expect.poll(saved).toBe(1)
  phone.on('dialog', question => question.accept())
  await phone.reload()
  await phone.unrouteAll()
  await tap(phone, '项目')
  await tap(phone, '秋季新品发布会')
  await see(phone, '热水壶')
  await add()
  await expect.poll(() => phone.locator('.item-editor:visible').count()).toBe(0)
  expect(saved()).toBe(1)
})

test('a line becomes a task, and is ticked by its end', async () => {
  const phone = await open('13800000001')
  await tap(phone, '嘉宾接送车辆与司机电话')
  await phone.getByLabel('更多操作').tap()
  await tap(phone, '转为子项')
  await expect.poll(() => line(phone, '嘉宾接送车辆与司机电话').isDisabled()).toBe(true)
  await front(phone).locator('.check-item-title', { hasText: '嘉宾接送车辆与司机电话' }).tap()
  await see(phone, '来源：秋季新品发布会')
  await tap(phone, '详情')
  await expect.poll(() => front(phone).locator('h2').first().innerText()).toBe('嘉宾接送车辆与司机电话')
  await front(phone).getByRole('checkbox', { name: '完成' }).tap()
  await tap(phone, '确定')
  await see(phone, '已完成')
  await phone.goBack()
  await expectPage(phone, 'FrmEventDetail')
  await isTicked(phone, '嘉宾接送车辆与司机电话').toBe('true')

  await front(phone).locator('.task-title', { hasText: '嘉宾接送车辆与司机电话' }).tap()
  await phone.getByLabel('更多操作').tap()
  await tap(phone, '删除')
  await tap(phone, '确定')
  await expect.poll(() => front(phone).getByText('嘉宾接送车辆与司机电话').count()).toBe(0)
})

test('what the server refuses goes back, and what was typed stays', async () => {
  const phone = await open('13800000003')
  await see(phone, '桌卡、胸牌与签到表打印')
  records().run('UPDATE contentLinks SET locked = 1 WHERE title = ?', '前一天检查')
  await line(phone, '桌卡、胸牌与签到表打印').tap()
  await hear(phone, '内容已锁定，不能修改')
  await isTicked(phone, '桌卡、胸牌与签到表打印').toBe('true')
  await tap(phone, '添加')
  await type(phone, '请输入...', '写了很久的话')
  await phone.goBack()
  await see(phone, '内容还没有保存')
  await tap(phone, '取消')
  expect(await phone.getByPlaceholder('请输入...').inputValue()).toBe('写了很久的话')
  records().run('UPDATE contentLinks SET locked = 0 WHERE title = ?', '前一天检查')
  await phone.goBack()
  await see(phone, '写了很久的话')
})

test('whoever gives up his words, since a colleague has rewritten the same line, leaves it to him', async () => {
  const phones = [await open('13800000001'), await open('13800000002')] as const
  const [found] = await lines(phones[0], '前一天检查')
  const texts = ['电源与转换头', '电源与延长线']
  for (const [n, phone] of phones.entries()) {
    await frame(phone, '前一天检查').getByText(found!, { exact: true }).tap()
    await type(phone, '请输入...', texts[n]!)
  }
  const [first, second] = phones
  await first.goBack()
  await expect.poll(() => lines(first, '前一天检查')).toContain(texts[0])
  const held = () =>
    records()
      .all<{ title: string }>('SELECT title FROM listItems')
      .map(({ title }) => title)
  await second.goBack()
  await hear(second, `已被他人改为“${texts[0]}”`)
  await see(second, '内容还没有保存，确定放弃吗？')
  await tap(second, '确定')
  await expect.poll(() => lines(second, '前一天检查')).toContain(texts[0])
  expect(held()).toContain(texts[0])
})
