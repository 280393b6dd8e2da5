import { expect, test } from 'vitest'
import { expectPage, front, openPhone, see, signIn, tap, type Phone } from './harness'

/** Leaves a word open under the caret, as an input method does until the word is chosen. */
async function begin(phone: Phone, text: string) {
  const session = await phone.context().newCDPSession(phone)
  await session.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
}
/** Macs tell of the key that chose a word by an old code alone. */
const chooseByEnter = (phone: Phone) =>
  phone.evaluate(() => {
    const key = new KeyboardEvent('keydown', { key: 'Enter', keyCode: 229, bubbles: true, cancelable: true })
    return document.activeElement!.dispatchEvent(key)
  })

test('a message takes the word that is still open, once, and Enter that chooses one sends nothing', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '消息')
  await tap(phone, '秋季新品发布会')
  const field = front(phone).getByLabel('消息', { exact: true })
  const said = () => front(phone).locator('.message-text').allInnerTexts()
  await field.fill('层高够')
  await begin(phone, '用吗')
  expect(await chooseByEnter(phone)).toBe(true)
  expect(await field.inputValue()).toBe('层高够用吗')
  await tap(phone, '发送')
  await expect.poll(said).toContain('层高够用吗')
  expect(await field.inputValue()).toBe('')
  await begin(phone, '好')
  await tap(phone, '发送')
  await expect.poll(said).toContain('好')
  expect((await said()).filter(text => text.includes('层高够'))).toEqual(['层高够用吗'])
  expect(await field.inputValue()).toBe('')
})

test('a line of a list holds its open word once, and the next begins empty', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '秋季新品发布会')
  await see(phone, '前一天检查')
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText('检查清单').tap()
  const field = phone.getByPlaceholder('请输入...').locator('visible=true')
  for (const word of ['横幅', '电源']) {
    await field.focus()
    await begin(phone, word)
    await tap(phone, '继续添加')
    await expect.poll(() => field.inputValue()).toBe('')
  }
  await phone.goBack()
  const lines = front(phone).locator('.content-frame', { hasText: '检查清单' }).locator('.check-item')
  await expect.poll(() => lines.allInnerTexts()).toEqual(['横幅', '电源'])
})

/** Where the keyboard writes. */
const focused = (phone: Phone) => phone.evaluate(() => (document.activeElement as HTMLInputElement).placeholder)

test('a text takes its title and each word once, with the formats that are tapped meanwhile', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '客户服务手册 2.0')
  await front(phone).getByText('把常见问题').tap()
  const title = front(phone).getByPlaceholder('标题', { exact: true })
  await title.fill('')
  await begin(phone, '服务手册')
  expect(await chooseByEnter(phone)).toBe(true)
  expect(await focused(phone)).toBe('标题')
  const text = front(phone).locator('.ql-editor')
  await text.press('Control+A')
  const bold = front(phone).getByLabel('加粗')
  for (const word of ['先听', '再说', '后记']) {
    await begin(phone, word)
    await bold.tap()
    await expect.poll(() => bold.getAttribute('aria-pressed')).toBe(String(word !== '再说'))
  }
  await begin(phone, '完')
  await tap(phone, '保存')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '服务手册')
  const drawn = front(phone).locator('.qn-html').first()
  await expect.poll(() => drawn.innerHTML()).toBe('<p>先听<strong>再说</strong>后记<strong>完</strong></p>')
})

test('a form holds each word once, and digits in full width as digits', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '城南门店翻新')
  const form = front(phone).locator('.content-frame', { hasText: '门店验收' })
  const name = form.getByLabel('验收人')
  const area = form.getByLabel('面积（平方米）')
  await name.fill('')
  await begin(phone, '李晓明')
  expect(await chooseByEnter(phone)).toBe(true)
  expect(await name.evaluate(field => field === document.activeElement)).toBe(true)
  await area.fill('')
  await begin(phone, '１，２８０。５')
  await tap(phone, '保存')
  await expect.poll(() => form.getByText('保存', { exact: true }).count()).toBe(0)
  expect([await name.inputValue(), await area.inputValue()]).toEqual(['李晓明', '1280.5'])
})

test('a search waits for its word, and then looks for it once', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await phone.getByPlaceholder('关键字').tap()
  await expectPage(phone, 'FrmSearch')
  await see(phone, '暂无浏览记录')
  const field = front(phone).getByPlaceholder('关键字')
  await field.focus()
  await begin(phone, '盘点')
  expect(await chooseByEnter(phone)).toBe(true)
  await see(phone, '暂无浏览记录')
  await field.blur()
  await field.press('Enter')
  await see(phone, '仓库盘点与条码更换')
  expect(await field.inputValue()).toBe('盘点')

  // a list that follows its field stands still while a word is spelled
  await phone.goBack()
  await tap(phone, '我的')
  await tap(phone, '通讯录')
  const names = () => front(phone).locator('.partner-row .qn-row-title').allInnerTexts()
  await expect.poll(names).toHaveLength(7)
  await front(phone).getByPlaceholder('搜索联系人').focus()
  await begin(phone, 'xiao')
  expect(await names()).toHaveLength(7)
  await begin(phone, '晓')
  await expect.poll(names).toEqual(['李晓明'])
})

test('Enter that chooses a word stays in its field, and a code takes its digits once', async () => {
  const phone = await openPhone()
  await tap(phone, '密码登录')
  await expectPage(phone, 'FrmOther')
  await front(phone).getByPlaceholder('手机号').tap()
  await begin(phone, 'zhou')
  expect(await chooseByEnter(phone)).toBe(true)
  expect(await focused(phone)).toBe('手机号')
  await tap(phone, '重设密码')
  const code = front(phone).getByPlaceholder('验证码')
  await code.focus()
  for (const digits of ['１', '１２', '１２３']) await begin(phone, digits)
  await code.blur()
  expect(await code.inputValue()).toBe('123')
})
