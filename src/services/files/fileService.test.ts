// @vitest-environment jsdom
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { network } from '@/kit/http'
import { beginUpload } from '@/model/files'
import { executeBffAction } from '../calls'
import { Failure } from '../failure'
import { FileService } from './fileService'

declare const jsdom: { virtualConsole: { removeAllListeners(event: string): void } }

vi.mock('../calls', () => ({ executeBffAction: vi.fn() }))

test.each(['swallows without an error', 'breaks under'])('a file that the line %s is sent again', async how => {
  // it would write down each call that is lost
  jsdom.virtualConsole.removeAllListeners('jsdomError')
  let sent = 0
  const server = createServer((call, answer) => {
    call.resume()
    const allowed = { 'Access-Control-Allow-Origin': '*', 'Access-Control-Allow-Headers': '*' }
    answer.writeHead(200, { ...allowed, 'Access-Control-Allow-Methods': 'PUT' })
    if (call.method !== 'PUT' || ++sent > 1) answer.end()
    else if (how === 'breaks under') call.destroy()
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
