import { expect, test } from 'vitest'
import { openPhone } from './harness'

/** For a newcomer on a phone network every kilobyte counts. What this holds was measured at 85 kB. */
const BUDGET = 120_000

test('the login page brings nothing of the rest of the app along', async () => {
  const phone = await openPhone()
  const session = await phone.context().newCDPSession(phone)
  await session.send('Network.enable')
  await session.send('Network.setCacheDisabled', { cacheDisabled: true })
  let sent = 0
  session.on('Network.loadingFinished', ({ encodedDataLength }) => void (sent += encodedDataLength))
  const files: string[] = []
  phone.on('request', request => files.push(new URL(request.url()).pathname))
  await phone.reload()
  await phone.waitForLoadState('networkidle')
  expect(files.filter(file => /home|sqlite|wasm|woff|quill/i.test(file))).toEqual([])
  expect(sent).toBeGreaterThan(BUDGET / 4)
  expect(sent).toBeLessThan(BUDGET)
})
