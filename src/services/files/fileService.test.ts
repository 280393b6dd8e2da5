// @vitest-environment jsdom
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { network } from '@/kit/http'
import { beginUpload } from '@/model/files'
import { executeBffAction } from '../calls'
import { Failure } from '../failure'
import { FileService } from './fileService'

vi.mock('../calls', () => ({ executeBffAction: vi.fn() }))

test('a file that the line swallows without an error is sent again', async () => {
  let sent = 0
  const server = createServer((call, answer) => {
    call.resume()
    const allowed = { 'Access-Control-Allow-Origin': '*', 'Access-Control-Allow-Headers': '*' }
    answer.writeHead(200, { ...allowed, 'Access-Control-Allow-Methods': 'PUT' })
    if (call.method !== 'PUT' || ++sent > 1) answer.end()
  })
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  onTestFinished(() => server.closeAllConnections())
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/file`
  network.silence = 200
  vi.mocked(executeBffAction as (code: unknown) => Promise<unknown>).mockImplementation(async code => {
    if (code === beginUpload) return { result: { idCode: 'file', url } }
    if (sent < 2) throw new Failure('文件没有上传完成', { code: 'osm.incomplete' })
    return { result: { idCode: 'file' } }
  })
  expect(await FileService.uploadToUrl({ localUrl: 'data:,plan', filename: 'plan.txt' })).toEqual({ idCode: 'file' })
})
