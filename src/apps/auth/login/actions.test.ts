// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { answerRequests, hearVoices } from '@/kit/testing'
import { $utils } from '@/services'
import { checkCaptcha, login, register, registerWithoutPassword, scanLogin } from '../actions'

const { DC } = $utils
const vars = () => ({ phone: '13800000001', captcha: '123456' }) as never

const refusal = { returnCode: 'FAIL', returnContent: { message: '验证码错误', code: 'refused' } }
const nobody = { returnCode: 'SUCCESS', returnContent: { result: null } }

beforeEach(() => void Object.assign(DC.getSubject(), { idCode: '', logined: false }))

test.each([
  { action: login, rejects: true, toasts: ['验证码错误'] },
  { action: scanLogin, rejects: true, toasts: ['验证码错误'] },
  { action: checkCaptcha, rejects: true, toasts: [] },
  { action: register, rejects: false, toasts: ['验证码错误'] },
  { action: registerWithoutPassword, rejects: false, toasts: ['验证码错误'] },
])('$action.name tells its caller of a refusal', async ({ action, rejects, toasts }) => {
  const heard = hearVoices()
  answerRequests(() => Response.json(refusal))
  const outcome = await action({ vars: vars() }).then(
    value => ({ rejects: false, value }),
    (value: unknown) => ({ rejects: true, value }),
  )
  expect(outcome).toMatchObject({ rejects, value: { message: '验证码错误' } })
  expect(outcome.value).not.toHaveProperty('imId')
  expect(heard.toasts).toEqual(toasts)
  expect(DC.getSubject().logined).toBe(false)
})

test('a right code without an account signs nobody in, and the device is named in the caller’s record', async () => {
  answerRequests(() => Response.json(nobody))
  const sent = vars()
  expect(await checkCaptcha({ vars: sent })).toBeNull()
  expect(DC.getSubject().logined).toBe(false)
  expect(sent).toMatchObject({ clientId: '', clientType: 11, deviceInfo: {} })
})
