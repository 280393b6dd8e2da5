// @vitest-environment jsdom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { storage } from '@/kit/storage'
import { answerRequests, hearVoices } from '@/kit/testing'
import { getMyTeams } from '@/model/teams'
import { $utils } from '.'
import { TOKEN_KEY } from './gateway'
import { endSession, fillSubject, storedLogin } from './session'
import { clearOnSignOut } from './signOut'

const { DC, dataService, uiService } = $utils
const zhou = { idCode: 'user@1_1', name: '周敏', imId: 'zhou', imPassword: 'secret' }

const reply = (result: unknown) => Response.json({ returnCode: 'SUCCESS', returnContent: { result } })

beforeEach(() => {
  fillSubject(zhou)
  storage.set(TOKEN_KEY, 'old')
})

test('a session that ends without the server is ended there with the next token', async () => {
  const heard = hearVoices()
  const ended: unknown[] = []
  let isUp = false
  answerRequests((_url, call) => {
    if (!isUp) throw new TypeError('no network')
    const { functionCode, condition } = JSON.parse(String(call.body))
    if (functionCode) ended.push(condition.vars.token)
    return reply('new')
  })
  await storedLogin.keep(zhou)
  const over = endSession()
  expect(storage.get(TOKEN_KEY)).toBeNull()
  await over
  await dataService.getToken().catch(() => undefined)
  expect({ subject: DC.getSubject().idCode, login: await storedLogin.read(), heard: heard.toasts }).toEqual({
    subject: '',
    login: null,
    heard: [],
  })
  isUp = true
  await dataService.getToken()
  expect(ended).toEqual(['old'])
  expect(storage.get(TOKEN_KEY)).toBe('new')
})

test('an answer for the user before is not taken', async () => {
  const heard = hearVoices()
  answerRequests(async () => {
    fillSubject({ ...zhou, idCode: 'user@2_2' })
    return reply([])
  })
  await expect(uiService.executeBffAction(getMyTeams)).rejects.toMatchObject({ shown: true })
  expect(heard.toasts).toEqual([])
})

test('the password of the push channel stays out of a browser’s storage', async () => {
  await storedLogin.keep(zhou)
  expect(
    storage
      .keys()
      .map(key => JSON.stringify(storage.get(key)))
      .join(),
  ).not.toContain('secret')
})

test('another server neither hears the token of the one before nor waits for its answer', async () => {
  const asked: unknown[] = []
  let answerFirst = () => {}
  answerRequests(async (_url, { body, headers }) => {
    asked.push([JSON.parse(String(body)).condition.vars.token, new Headers(headers).get('Sorvik-Token')])
    if (asked.length === 1) await new Promise<void>(resolve => (answerFirst = resolve))
    return reply(`token ${asked.length}`)
  })
  const first = dataService.getToken()
  dataService.leaveServer()
  await dataService.getToken()
  answerFirst()
  await first
  expect(asked).toEqual([
    ['old', ''],
    ['', ''],
  ])
  expect(storage.get(TOKEN_KEY)).toBe('token 2')
})

test('whoever signs in hears the answer also when another tab has got a token meanwhile', async () => {
  await endSession()
  storage.set(TOKEN_KEY, 'of this tab')
  answerRequests(() => {
    storage.set(TOKEN_KEY, 'of the other tab')
    return reply(undefined)
  })
  const heard: unknown[] = []
  await dataService.getCaptcha('13800000001', '', '注册', failure => heard.push(failure))
  expect(heard).toEqual([null])
})

test('a browser that refuses its storage keeps nobody signed in', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const stop = clearOnSignOut(() => {
    throw new DOMException('denied', 'SecurityError')
  })
  onTestFinished(stop)
  answerRequests(() => reply('new'))
  await endSession()
  expect(DC.getSubject().logined).toBe(false)
})
