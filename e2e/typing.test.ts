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

test('Enter that chooses a word stays in its field', async () => {
  const phone = await openPhone()
  await tap(phone, '密码登录')
  await expectPage(phone, 'FrmOther')
  await front(phone).getByPlaceholder('手机号').tap()
  await begin(phone, 'zhou')
  expect(await chooseByEnter(phone)).toBe(true)
  const focused = () => phone.evaluate(() => (document.activeElement as HTMLInputElement).placeholder)
  expect(await focused()).toBe('手机号')
})
