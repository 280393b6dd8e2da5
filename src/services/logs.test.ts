import { expect, test } from 'vitest'
import { qnLogs } from './logs'

const circular: Record<string, unknown> = { name: 'page' }
circular.self = circular

test.each([
  [['openLink', { vars: { link: 'https://a.example/x?guestName=SECRET#1' } }], 'https://a.example/x?***'],
  [['login', { vars: { phone: '13800000001', password: 'SECRET', captcha: 'SECRET' } }], '13800000001'],
  [['record', { imId: 'im1', imPassword: 'SECRET' }], 'im1'],
  [['refused: {"token":"SECRET","code":"x"}'], '"code":"x"'],
  [[new Error('GET https://a.example/?t=SECRET failed')], 'https://a.example/?***'],
  [[{ functionCode: 'auth.root.login', idCode: 'u@1_2' }], '{"functionCode":"auth.root.login","idCode":"u@1_2"}'],
  [[circular], '{"name":"page","self":"…"}'],
  [[{ members: Array.from({ length: 800 }, (_, n) => (n < 20 ? n : 'SECRET')) }], '19,"… 800 in all"]'],
])('keeps what helps and masks what is secret: %j', (parts, kept) => {
  qnLogs.log(...parts)
  const line = qnLogs.getLogs().at(-1)!
  expect(line).toContain(kept)
  expect(line).not.toContain('SECRET')
})
