// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/kit/storage'
import { answerRequests, hearVoices } from '@/kit/testing'
import { FieldName_returnContent, FieldName_returnCode, RETURNCODE_SUCCESS } from '@/model/constants'
import { $utils } from '@/services'
import { fillSubject } from '@/services/session'
import { outbox, type Draft, type Unsent } from './outbox'

const zhou = { idCode: 'user@1_1', name: '周敏', imId: 'zhou', imPassword: 'secret' }
const room = { idCode: 'topic@1_1' }
const other = { idCode: 'topic@2_2' }
const said = (text: string): Draft => ({
  preMessage: null,
  receivers: [],
  isPrivate: false,
  content: { text, links: [], attachments: [], relatedTos: [] },
  tags: [],
})
/** A busy machine answers late. Each look lets the clock go on, if it stands. */
const until = (check: () => void) => vi.waitFor(check, 15_000)
const key = 'person.1_1.message_unsent'
const copies = () => (storage.get<Unsent[]>(key) ?? []).map(({ content }) => content.text)

/** What the server took, in its order. */
let arrived: string[]
let isUp: boolean
beforeEach(() => {
  $utils.teardown()
  storage.remove(key)
  fillSubject(zhou)
  arrived = []
  isUp = true
  hearVoices()
  answerRequests((_url, call) => {
    if (!isUp) throw new TypeError('no network')
    const { v = '' } = JSON.parse(String(call.body)) as { v?: string }
    const { vars } = JSON.parse(decodeURIComponent(atob(v)) || '{}') as { vars?: { content?: { text: string } } }
    const text = vars?.content?.text
    if (text) arrived.push(text)
    const result = text ? { idCode: `message@${text}`, idx: arrived.length, topic: room, content: vars!.content } : []
    return Response.json({ [FieldName_returnCode]: RETURNCODE_SUCCESS, [FieldName_returnContent]: { result } })
  })
})

test('a full storage keeps no message from being sent', async () => {
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  outbox.post(room, said('一'))
  await until(() => expect(arrived).toEqual(['一']))
  full.mockRestore()
})

test('what failed is tried again by itself, before anything newer', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  try {
    isUp = false
    outbox.post(room, said('一'))
    await until(() => expect(outbox.of(room)[0]?.state).toBe('waiting'))
    isUp = true
    outbox.post(room, said('二'))
    await until(() => expect(arrived).toEqual(['一', '二']))
    isUp = false
    outbox.post(room, said('三'))
    await until(() => expect(outbox.of(room).at(-1)?.state).toBe('waiting'))
    isUp = true
    await vi.advanceTimersByTimeAsync(3000)
    await until(() => expect(arrived).toEqual(['一', '二', '三']))
    await until(() => expect(copies()).toEqual([]))
  } finally {
    vi.useRealTimers()
  }
})

test('what waits is there for the next login, beside what another tab wrote', async () => {
  isUp = false
  outbox.post(room, said('一'))
  await until(() => expect(outbox.of(room)[0]?.state).toBe('waiting'))
  const [mine] = storage.get<Unsent[]>(key)!
  storage.set(key, [mine, { ...mine, clientId: 'of another tab', content: { ...mine!.content, text: '二' } }])
  outbox.post(other, said('三'))
  await until(() => expect(outbox.of(other)[0]?.state).toBe('waiting'))
  expect(copies()).toEqual(['一', '二', '三'])

  $utils.teardown()
  expect(outbox.of(room)).toEqual([])
  isUp = true
  fillSubject(zhou)
  outbox.wake()
  await until(() => expect(arrived).toEqual(['一', '二', '三']))
  expect(copies()).toEqual([])
})
