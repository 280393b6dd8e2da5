// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { push } from '@/kit/push'
import { storage } from '@/kit/storage'
import { answerRequests, hearVoices } from '@/kit/testing'
import { serverGateway, TOKEN_KEY } from './gateway'
import { qnLogs } from './logs'

interface Sent {
  url: string
  body: unknown
  headers: Headers
}

function hearCalls(status = 200) {
  const sent: Sent[] = []
  answerRequests((url, { body, headers }) => {
    sent.push({ url, body: JSON.parse(String(body)), headers: new Headers(headers) })
    return Response.json({ message: 'broken' }, { status })
  })
  return sent
}

const object = { idCode: 'event@1_2' }

test('a chosen server is asked, and only what is signed travels packed', async () => {
  storage.set('rootUrl', 'https://team.example/h5/service/')
  storage.set(TOKEN_KEY, 'token')
  const sent = hearCalls()
  await serverGateway.query('', { object })
  await serverGateway.query('queryEntity', { object })
  await serverGateway.query('some.list', { vars: { from: 0 } })
  await serverGateway.execute('2', 'some.action', { object }, { tenant: { idCode: 'team@1_1' } })
  await serverGateway.execute(1, 'auth.root.login', { vars: {} }, {})
  storage.remove('rootUrl')

  const read = ({ url, body, headers }: Sent) => [
    url.replace('https://team.example/h5/service/rest/', '').replace(/\?id=\w{32}$/, '?id'),
    Object.keys(body as object).join(),
    ['object', 'tenant', 'subject', 'Sorvik-Token'].map(name => headers.get(name)).join(),
  ]
  expect(sent.map(read)).toEqual([
    ['pellory_de_bff/v1/query/queryEntity', 'object', 'event@1_2,,,token'],
    ['pellory_de_bff/v1/query/some.list', 'u,a,s,t,v', ',,,token'],
    ['pellory_de_bff/v1/activity/exec/some.action?id', 'u,a,s,t,v', 'event@1_2,team@1_1,,token'],
    ['ai/v1/root/execute/', 'functionType,functionCode,condition', ',,,token'],
  ])
})

test('a server that breaks is shown once, and noted', async () => {
  const heard = hearVoices()
  hearCalls(500)
  await expect(serverGateway.execute(2, 'some.action', {}, {})).rejects.toMatchObject({ shown: true })
  expect(heard.toasts).toEqual(['请稍后再试'])
  expect(qnLogs.getLogs().at(-1)).toContain('some.action 请稍后再试')
})

test('a page in place of an answer, as the packaged app or a wifi gives it, counts as no answer', async () => {
  const heard = hearVoices()
  answerRequests(() => new Response('<!doctype html><title>Vantrel</title>'))
  await expect(serverGateway.execute(1, 'auth.root.getToken', {}, {})).rejects.toMatchObject({ shown: true })
  expect(heard.toasts).toEqual(['请稍后再试'])
})

test('after a long time without a line, the first answer brings the push connection back', async () => {
  const dialled: { onclose(event: { code: number }): void }[] = []
  vi.stubGlobal(
    'WebSocket',
    class {
      onclose = () => {}
      constructor() {
        dialled.push(this)
      }
      close() {}
    },
  )
  vi.useFakeTimers()
  onTestFinished(() => {
    push.disconnect()
    vi.unstubAllGlobals()
    vi.useRealTimers()
  })
  push.useServer(() => 'http://localhost/')
  push.connect('周敏', 'secret')
  for (let tries = 1; tries < 5; tries++) {
    dialled.at(-1)!.onclose({ code: 1006 })
    vi.runOnlyPendingTimers()
  }
  dialled.at(-1)!.onclose({ code: 1006 })
  expect(dialled).toHaveLength(5)
  hearCalls()
  await serverGateway.query('queryEntity', { object })
  expect(dialled).toHaveLength(6)
})
