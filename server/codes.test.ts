import { expect, test, vi } from 'vitest'
import { ErrorCodes } from '@/model/constants'
import { getUserInfo } from '@/model/partners'
import * as teams from '@/model/teams'
import { people } from './demo/people'
import { ShortLived } from './shortLived'
import { startDevices } from './testDevices'

const { sms, call, act, device, enter } = startDevices()

test('a code signs its account in, on one device, and only the right one', async () => {
  const [name, phone] = people[0]
  const token = await device()
  await call('auth.root.captcha', token, { phone, purpose: '注册' })
  const right = sms.get(phone)!
  const wrong = right === '000000' ? '000001' : '000000'
  expect(await call('auth.root.checkCaptcha', token, { phone, captcha: wrong })).toMatchObject({
    ok: false,
    message: '验证码错误',
  })
  expect(await call('auth.root.password', token, { phone, captcha: right, password: 'abcdef' })).toMatchObject({
    ok: false,
  })
  expect((await call('auth.root.checkCaptcha', token, { phone, captcha: right })).result).toMatchObject({ name, phone })
  expect((await call('auth.root.checkLogin', token)).result).toMatchObject({ name })
  const other = await device('other')
  expect(await call('auth.root.checkCaptcha', other, { phone, captcha: right })).toMatchObject({ ok: false })

  const fresh = (await call('auth.root.token', '', { deviceId: 'phone', token })).result as string
  expect(await call('auth.root.checkLogin', token)).toMatchObject({ ok: false, code: ErrorCodes.ERROR_NOT_LOGGED_IN })
  expect(await call('auth.root.checkLogin', fresh)).toMatchObject({ ok: false })
})

test('a code lives ten minutes', async () => {
  const phone = '13900000009'
  const token = await device()
  const checkLater = async (minutes: number) => {
    await call('auth.root.captcha', token, { phone, purpose: '注册' })
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 })
    const answer = await call('auth.root.checkCaptcha', token, { phone, captcha: sms.get(phone) })
    vi.useRealTimers()
    return answer.ok
  }
  expect(await checkLater(9.9)).toBe(true)
  expect(await checkLater(10.1)).toBe(false)
})

test('guessing a code ends after five tries', async () => {
  const phone = '13900000001'
  const token = await device()
  await call('auth.root.captcha', token, { phone, purpose: '注册' })
  const wrong = sms.get(phone) === '111111' ? '111112' : '111111'
  for (let n = 0; n < 5; n++) await call('auth.root.checkCaptcha', token, { phone, captcha: wrong })
  expect(await call('auth.root.checkCaptcha', token, { phone, captcha: sms.get(phone) })).toMatchObject({ ok: false })
})

test('strangers end no code that somebody gets on his own phone, nor his chance to ask for one', async () => {
  const [, phone] = people[1]
  const { token } = await enter(phone, 'own')
  const ask = (from: string) => call('auth.root.captcha', from, { phone, purpose: '注册' })
  const check = (from: string, captcha?: string) => call('auth.root.checkCaptcha', from, { phone, captcha })
  await ask(token)
  const mine = sms.get(phone)

  const stranger = await device('other')
  for (let n = 0; n < 10; n++) await ask(stranger)
  expect((await ask(stranger)).ok).toBe(false)
  for (let n = 0; n < 5; n++) await check(stranger, 'guess')
  expect((await check(stranger, mine)).ok).toBe(false)

  expect((await check(token, mine)).ok).toBe(true)
  expect((await ask(token)).ok).toBe(true)
})

test('who guesses at a stranger’s account waits longer and longer for the next code', async () => {
  const phone = people[7][1]
  // one more, with which she has signed in
  const own = await enter(phone, 'hers')
  const ask = async (token: string) => (await call('auth.root.captcha', token, { phone, purpose: '注册' })).ok
  const stranger = await device('guessing')
  const start = Date.now()
  const sent: number[] = []
  vi.useFakeTimers({ toFake: ['Date'], now: start })
  for (let minute = 0; minute < 24 * 60; minute += 5) {
    vi.setSystemTime(start + minute * 60_000)
    while (await ask(stranger)) sent.push(minute)
  }
  const others = await ask(own.token)
  vi.useRealTimers()
  expect(sent).toEqual([...Array<number>(9).fill(0), 10, 20, 40, 80, 160, 320, 640, 1280])
  expect(others).toBe(true)
})

test('what anybody can make the server remember is short, and forgotten', async () => {
  const token = await device()
  const mailbox = (length: number) => `${'m'.repeat(length - 8)}@test.cn`
  const ask = (phone: string) => call('auth.root.captcha', token, { phone, purpose: '注册' })
  expect([(await ask(mailbox(254))).ok, (await ask(mailbox(255))).ok]).toEqual([true, false])

  const kept = new ShortLived<string>(1000)
  const now = Date.now()
  vi.useFakeTimers({ toFake: ['Date'], now })
  for (const key of ['a', 'b']) kept.set(key, key)
  vi.setSystemTime(now + 900)
  kept.set('a', 'again')
  vi.setSystemTime(now + 1100)
  expect([kept.get('a'), kept.get('b')]).toEqual(['again', undefined])
  kept.set('c', 'c')
  vi.useRealTimers()
  expect(kept.size).toBe(2)
})

test('a code for a mailbox counts however its address is written', async () => {
  const token = await device()
  await call('auth.root.captcha', token, { phone: 'Lan@shanlan.cn', purpose: '注册' })
  const typed = { phone: 'lan@Shanlan.cn', captcha: sms.get('Lan@shanlan.cn') }
  expect((await call('auth.root.checkCaptcha', token, typed)).ok).toBe(true)
})

test('an unknown account registers with the code that was just checked', async () => {
  const phone = 'new.person@vantrel.test'
  const { token, login } = await enter(phone)
  expect(login).toBeNull()
  const vars = { phone, captcha: sms.get(phone), name: '新同事' }
  const { result: person } = await call('auth.root.registerWithoutPassword', token, vars)
  expect(person).toMatchObject({ name: '新同事', email: phone, imId: expect.any(String) })
  // others see him, and not the mailbox that signs him in
  const other = await enter(people[4][1])
  const { result: seen } = await act(getUserInfo, other.token, { vars: { idCode: person.idCode } })
  expect([seen[0].name, JSON.stringify(seen).includes(phone)]).toEqual(['新同事', false])
  const elsewhere = await device('elsewhere')
  expect(await call('auth.root.registerWithoutPassword', elsewhere, vars)).toMatchObject({ ok: false })
})

test('whoever hears no answer on his way in does the same once more', async () => {
  const phone = '13900000010'
  /** The first answer is lost, after which some pages ask for another token. */
  const twice = async (code: string, vars: object) => {
    const first = await device('lost')
    await call(code, first, vars)
    const token = (await call('auth.root.token', '', { deviceId: 'lost', token: first })).result as string
    return { token, ...(await call(code, token, vars)) }
  }
  const ask = async (purpose: string) => {
    await call('auth.root.captcha', await device('lost'), { phone, purpose })
    return sms.get(phone)
  }
  const captcha = await ask('注册')
  expect(await twice('auth.root.checkCaptcha', { phone, captcha })).toMatchObject({ ok: true, result: null })
  const registered = await twice('auth.root.registerWithoutPassword', { phone, captcha, name: '小鱼' })
  expect(registered.result).toMatchObject({ name: '小鱼', imPassword: expect.any(String) })
  // what prepares the account was never heard of at all
  expect((await act(teams.getMyTeams, registered.token)).result).toMatchObject([{ name: '小鱼的团队' }])

  const password = 'shanlan-26'
  expect(await twice('auth.root.password', { phone, captcha: await ask('密码'), password })).toMatchObject({ ok: true })
  expect(await twice('auth.root.login', { phone, password })).toMatchObject({ result: { name: '小鱼' } })
  const again = await twice('auth.root.checkCaptcha', { phone, captcha: await ask('注册') })
  expect((await call('auth.root.checkLogin', again.token)).result).toMatchObject({ name: '小鱼' })
})
