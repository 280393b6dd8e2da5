import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { network } from './http'
import { fetchBytes, fileNameFor } from './localFiles'

test('a file on a dead line fails, and one on a slow line takes as long as it needs', async () => {
  let breaks = 0
  const server = createServer((call, answer) => {
    let left = 8
    if (call.url === '/silent') return
    if (call.url === '/broken' && !breaks++) return call.socket.destroy()
    answer.write('.')
    const timer = setInterval(() => {
      if (call.url === '/dying') return clearInterval(timer)
      if (--left) return answer.write('.')
      answer.end()
      clearInterval(timer)
    }, 100)
  })
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  const { silence } = network
  network.silence = 100
  onTestFinished(() => {
    network.silence = silence
    server.closeAllConnections()
    server.close()
  })
  const read = (path: string) => fetchBytes(`http://127.0.0.1:${(server.address() as AddressInfo).port}/${path}`)
  await expect(read('silent')).rejects.toThrow('下载失败')
  await expect(read('dying')).rejects.toThrow('下载失败')
  expect((await read('slow')).size).toBe(8)
  expect((await read('broken')).size).toBe(8)
})

test('a name that is too long for a phone’s folder keeps its beginning and its ending', () => {
  const short = fileNameFor(`${'客户服务流程'.repeat(30)}.docx`)
  expect(new TextEncoder().encode(short).length).toBeLessThanOrEqual(255)
  expect(short).toMatch(/^客户服务流程.*\.docx$/)
  expect(['a/b:c.txt', ''].map(fileNameFor)).toEqual(['a_b_c.txt', 'file'])
})
