import sqlite from 'node-sqlite3-wasm'
import { expect, test, vi } from 'vitest'
import { sql } from '@/kit/sql'
import type { Inbox, Message } from '@/model/messages'
import { openMessageStore } from './messageStore'

const topic = { idCode: 'topic@1' }
const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, n) => ({ idCode: `m@${from + n}`, idx: from + n }) as Message)

async function openStore() {
  const database = new sqlite.Database()
  const run = vi.fn(
    async (text: string, values?: unknown[]) =>
      (text.includes(';') ? (database.exec(text), []) : database.all(text, values as never)) as never[],
  )
  vi.spyOn(sql, 'open').mockResolvedValue({ run, close: () => undefined, drop: async () => undefined })
  return { store: await openMessageStore('user@1'), run }
}

test('an app that is closed while it keeps its boxes still has some', async () => {
  const { store, run } = await openStore()
  const boxes = ['b@1', 'b@2'].map(idCode => ({ idCode, topic, topped: false }) as Inbox)
  const kept = async () => (await store.findInboxes()).map(({ idCode }) => idCode).sort()
  await store.keepInboxes(boxes)
  await store.keepInboxes(boxes.slice(1))
  expect(await kept()).toEqual(['b@2'])

  const { calls } = run.mock
  const closed = calls.length + 1
  const go = run.getMockImplementation()!
  run.mockImplementation(async (...call) => (calls.length > closed ? Promise.reject(new Error('closed')) : go(...call)))
  await store.keepInboxes(boxes).catch(() => undefined)
  run.mockImplementation(go)
  expect(await kept()).toEqual(['b@1', 'b@2'])
})

test('rooms that their user has put on top stay there behind hundreds of newer ones', async () => {
  const { store } = await openStore()
  const boxes = range(1, 300).map(({ idCode, idx }) => ({
    idCode,
    topic,
    topped: idx === 1,
    lastModifyTime: `${1000 + idx}`,
  }))
  await store.keepInboxes(boxes as Inbox[])
  expect((await store.findInboxes())[0]!.idCode).toBe('m@1')
})

test('a store whose file is taken away is opened anew', async () => {
  const { store, run } = await openStore()
  await store.keepMessages(topic, range(1, 2), false)
  run.mockRejectedValueOnce(new Error('SQLite3Error: disk I/O error'))
  run.mockRejectedValueOnce(new Error('SQLite3Error: disk I/O error'))
  const opened = vi.mocked(sql.open).mock.calls.length
  const both = [store.findMessages(topic), store.keepMessages(topic, range(3, 3), true)]
  await Promise.all(both)
  expect(vi.mocked(sql.open).mock.calls.length).toBe(opened + 1)
  expect(await store.findMessages(topic)).toHaveLength(3)
})

test('messages are kept without holes, page by page, and forget what was taken back', async () => {
  const { store } = await openStore()
  const kept = async (before?: number) => (await store.findMessages(topic, before)).map(({ idx }) => idx)

  await store.keepMessages(topic, range(101, 120), false)
  await store.keepMessages(topic, range(1, 100), true)
  await store.keepMessages(topic, range(115, 134), false)
  expect([(await kept()).at(-1), (await kept())[0], await kept(35)]).toEqual([134, 35, range(1, 34).map(m => m.idx)])

  const [last, answer] = range(134, 135) as [Message, Message]
  void store.keepMessages(topic, [last, { ...answer, preMessage: last }], false)
  await store.changeMessage({ ...last, classCodes: ['cancelled'] })
  const [changed, quoting] = (await store.findMessages(topic)).slice(-2)
  expect([changed!.classCodes, quoting!.preMessage!.classCodes]).toEqual([['cancelled'], ['cancelled']])

  // somebody was away for long: what lies between is unknown
  await store.keepMessages(topic, range(200, 219), false)
  expect(await kept()).toEqual(range(200, 219).map(({ idx }) => idx))
})
