import { expect, test } from 'vitest'
import { openPhone } from './harness'

/** Each new page takes a little of it, since the login page knows their names. */
const BUDGET = 100_000

test('the login page brings nothing of the rest of the app along', async () => {
  const phone = await openPhone()
  // what still arrives of the first visit isn't counted
  await phone.waitForLoadState('networkidle')
  const session = await phone.context().newCDPSession(phone)
  await session.send('Network.enable')
  await session.send('Network.setCacheDisabled', { cacheDisabled: true })
  let sent = 0
  session.on('Network.loadingFinished', ({ encodedDataLength }) => void (sent += encodedDataLength))
  const files: string[] = []
  phone.on('request', request => files.push(new URL(request.url()).pathname))
  await phone.reload()
  await phone.waitForLoadState('networkidle')
  const built = files.filter(file => file.includes('/assets/'))
  expect(built.filter(file => !/\/(app|voices|rolldown-runtime)-[^/]+\.(js|css)$/.test(file))).toEqual([])
  expect(sent).toBeGreaterThan(BUDGET / 4)
  expect(sent).toBeLessThan(BUDGET)
})
