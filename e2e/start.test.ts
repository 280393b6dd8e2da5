import { spawn } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { askForCode, expectPage, openPhone, tap, type } from './harness'

const freePort = () =>
  new Promise<number>(resolve => {
    const probe = createServer().listen(0, () => {
      const { port } = probe.address() as AddressInfo
      probe.close(() => resolve(port))
    })
  })

test('npm start serves the app, prints the code that lets somebody in, and ends when it is told to', async context => {
  const [port, folder] = [await freePort(), await mkdtemp(join(tmpdir(), 'vantrel-start-'))]
  const started = spawn('npm', ['start'], { env: { ...process.env, PORT: `${port}`, DATA_DIR: join(folder, 'data') } })
  const ended = new Promise(resolve => started.on('close', resolve))
  context.onTestFinished(async () => {
    started.kill()
    await ended
    await rm(folder, { recursive: true, force: true })
  })
  let said = ''
  for (const stream of [started.stdout, started.stderr]) stream.setEncoding('utf8').on('data', text => (said += text))
  const read = async (words: RegExp) => {
    await expect.poll(() => said, { timeout: 120_000 }).toMatch(words)
    return words.exec(said)![1]!
  }

  const phone = await openPhone({}, { url: await read(/Vantrel: (\S+)/) })
  await askForCode(phone, '13800000001')
  await type(phone, '请输入验证码', await read(/13800000001 (\d{6})/))
  await tap(phone, '提交验证码')
  await expectPage(phone, 'FrmHome')

  started.kill()
  await ended
  await expect(fetch(`http://localhost:${port}`)).rejects.toThrow()
})
