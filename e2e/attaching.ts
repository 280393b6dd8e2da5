import { expectPage, front, openPhone, signIn, tap, type Phone } from './harness'

/** One red point. */
export const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8Dwn4EIAAAKVgP9Xk2cAQAAAABJRU5ErkJggg==',
  'base64',
)

/** The phone of somebody who looks at an event with files. */
export async function open(account: string) {
  const phone = await openPhone({ permissions: ['microphone'] })
  await signIn(phone, account)
  await tap(phone, '客户服务手册 2.0')
  await expectPage(phone, 'FrmEventDetail')
  return phone
}
export async function add(phone: Phone, kind: string) {
  await front(phone).locator('.event-changed').tap()
  await front(phone).locator('.event-head .files-add').tap()
  await phone.locator('.tools').getByText(kind, { exact: true }).tap()
}
export const choose = async (phone: Phone, name: string, open: () => Promise<unknown>, buffer = picture) => {
  const [chooser] = await Promise.all([phone.waitForEvent('filechooser'), open()])
  await chooser.setFiles({ name, mimeType: '', buffer })
}
