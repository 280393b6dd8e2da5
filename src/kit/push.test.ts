import { expect, onTestFinished, test, vi } from 'vitest'
import { WebSocket, WebSocketServer } from 'ws'
import { push } from './push'

/** A busy machine answers late. Each look lets the clock go on. */
const until = (check: () => void) => vi.waitFor(check, 15_000)

test('signs in on every connection, comes back after a break, and stays away once disconnected or refused', async () => {
  const server = new WebSocketServer({ port: 0, path: '/h5/service/push' })
  const accounts: unknown[] = []
  const caughtUp = vi.fn()
  push.onConnect(caughtUp)
  server.on('connection', socket => {
    socket.once('message', text => {
      // what is pushed until now goes past this socket
      expect(caughtUp).toHaveBeenCalledTimes(accounts.length)
      accounts.push(JSON.parse(String(text)))
      socket.send(JSON.stringify({ type: 'news', data: { count: accounts.length } }))
    })
  })
  vi.stubGlobal('WebSocket', WebSocket)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => {
    push.disconnect()
    server.close()
    vi.unstubAllGlobals()
    vi.useRealTimers()
  })
  const heard = vi.fn()
  push.onPush(heard)
  push.useServer(() => `http://localhost:${(server.address() as { port: number }).port}/h5/service/`)

  push.connect('周敏', 'secret')
  await until(() => expect(heard).toHaveBeenLastCalledWith({ type: 'news', data: { count: 1 } }, false))
  for (const socket of server.clients) socket.terminate()
  await until(() => expect(heard).toHaveBeenLastCalledWith({ type: 'news', data: { count: 2 } }, false))
  expect(accounts).toEqual(Array(2).fill({ imId: '周敏', imPassword: 'secret' }))
  expect(caughtUp).toHaveBeenCalledTimes(2)

  // the line is dead, and nobody closes it
  for (const socket of server.clients) socket.pause()
  vi.advanceTimersByTime(25_000)
  vi.advanceTimersByTime(10_000)
  await until(() => expect(accounts).toHaveLength(3))

  for (const socket of server.clients) socket.terminate()
  await until(() => expect(vi.getTimerCount()).toBe(1))
  push.disconnect()
  expect(vi.getTimerCount()).toBe(0)

  push.connect('周敏', 'outdated')
  await until(() => expect(accounts).toHaveLength(4))
  const closed = new Promise(resolve => server.clients.forEach(socket => socket.on('close', resolve)))
  for (const socket of server.clients) socket.close(4401)
  await closed
  expect(vi.getTimerCount()).toBe(0)
})

test('dials anew when the line has swallowed a try', () => {
  const dialled = vi.fn()
  vi.stubGlobal(
    'WebSocket',
    class {
      constructor() {
        dialled()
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
  vi.advanceTimersByTime(60_000)
  expect(dialled.mock.calls.length).toBeGreaterThan(1)
})
