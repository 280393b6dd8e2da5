/*
 * Opens a database over a fake worker that only ever fails, and expects the opening to reject with
 * the worker's own message.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { sql } from './sql'

test('a database whose worker never starts is refused, instead of keeping everybody waiting', async () => {
  class Broken {
    onerror?: (event: { message: string }) => void
    constructor() {
      // Nobody can set `onerror` while the constructor still runs, so the failure has to come a
      // turn later.
      setTimeout(() => this.onerror?.({ message: 'no file' }))
    }
    postMessage() {}
    terminate() {}
  }
  vi.stubGlobal('Worker', Broken)
  onTestFinished(() => void vi.unstubAllGlobals())
  await expect(sql.open('messages')).rejects.toThrow('no file')
})
