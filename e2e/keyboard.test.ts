import { expect, test } from 'vitest'
import { expectPage, front, openPhone, see, signIn, type Phone } from './harness'

const desk = { viewport: { width: 1280, height: 800 }, isMobile: false, deviceScaleFactor: 1 }

/** What the keyboard is at, as a screen reader would say it. */
const focused = (phone: Phone) =>
  phone.evaluate(() => {
    const { ariaLabel, innerText, placeholder } = document.activeElement as HTMLInputElement
    return (ariaLabel || innerText || placeholder || '').replace(/\s+/g, ' ').trim()
  })

/** Goes on with the Tab key until it is there, in few steps. */
async function reach(phone: Phone, name: string, most = 60) {
  const passed = []
  for (let steps = 0; steps < most; steps++) {
    await phone.keyboard.press('Tab')
    const now = await focused(phone)
    if (now.startsWith(name)) return
    passed.push(now)
  }
  throw new Error(`${name} isn't among ${passed.join(' | ')}`)
}
const press = async (phone: Phone, name: string, most?: number) => {
  await reach(phone, name, most)
  await phone.keyboard.press('Enter')
}

test('a day’s work is done by keyboard alone', async () => {
  const phone = await openPhone(desk)
  await signIn(phone, '13800000001')

  // search, and open what was found
  await press(phone, '关键字')
  await expectPage(phone, 'FrmSearch')
  const field = front(phone).getByPlaceholder('关键字')
  await expect.poll(() => field.evaluate(one => one === document.activeElement)).toBe(true)
  await phone.keyboard.type('秋季新品')
  await phone.keyboard.press('Enter')
  await front(phone).locator('.qn-row', { hasText: '秋季新品发布会' }).first().waitFor()
  await press(phone, '秋季新品发布会')
  await expectPage(phone, 'FrmEventDetail')
  await front(phone).getByLabel('添加内容').waitFor()

  // what opens takes the keyboard along, and gives it back
  await press(phone, '菜单')
  await phone.getByRole('dialog', { name: '菜单' }).waitFor()
  await reach(phone, '完成', 1)
  await phone.keyboard.press('Escape')
  await expect.poll(() => focused(phone)).toBe('菜单')

  // write
  await press(phone, '添加内容', 80)
  await phone.getByRole('dialog', { name: '添加' }).waitFor()
  await press(phone, '成果', 6)
  await front(phone).locator('.ql-editor').waitFor()
  await expect.poll(() => phone.evaluate(() => document.activeElement?.className)).toContain('ql-editor')
  await phone.keyboard.type('签到在大厅左侧')
  await press(phone, '保存', 40)
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '签到在大厅左侧')

  // and back to where it was found
  await press(phone, '返回', 80)
  await expectPage(phone, 'FrmSearch')
  await expect.poll(() => focused(phone)).toContain('秋季新品发布会')
})
