// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/kit/storage'
import { ATTACHMENT_LOCKED, EventClass } from '@/model/eventClasses'
import type { Attachment, DEvent } from '@/model/events'
import { $utils } from '@/services'
import { fillSubject } from '@/services/session'
import { clearEverythingOfTheUser } from '@/services/signOut'
import { parentPath } from '@/event/recentRules'
import { mutations } from '@/event/state'
import * as recents from './actions'

const event = (n: number, more: Partial<DEvent> = {}): DEvent => ({ idCode: `e@${n}`, title: `事项${n}`, ...more })
const file = (name: string, more: Partial<Attachment> = {}): Attachment => ({ idCode: `a@${name}`, ...more })
const ids = async () => (await recents.getRecentAttachments())!.map(({ idCode }) => idCode.slice(2)).join(' ')

beforeEach(() => {
  clearEverythingOfTheUser()
  storage.keys().forEach(storage.remove)
  fillSubject({ idCode: 'u@1_1' })
})

test('the last ten events are kept, the latest first', async () => {
  for (let n = 1; n <= 11; n++) await recents.addRecentDEvent({ object: event(n) })
  await recents.addRecentDEvent({ object: event(2, { title: '新名' }) })
  const recent = (await recents.getRecentDEvents())!
  expect(recent.map(({ idCode }) => idCode)).toEqual([2, 11, 10, 9, 8, 7, 6, 5, 4, 3].map(n => `e@${n}`))
  expect(recent[0]).toMatchObject({ title: '新名', rootTitle: '新名', parentTitle: '' })

  // a new title reaches the entry, and its root's name where it stands for itself
  mutations.updateRecentDEvent({ object: event(2, { title: '改名' }) })
  expect((await recents.getRecentDEvents())![0]).toMatchObject({ title: '改名', rootTitle: '改名' })
})

const root = { idCode: 'e@r', title: '项目' }
test.each([
  ['', {}],
  ['项目', { root, parent: root }],
  ['项目 \\ 设计', { root, parent: { idCode: 'e@p', title: '设计', parent: root } }],
  ['项目 \\ ... \\ 设计', { root, parent: { idCode: 'e@p', title: '设计', parent: { idCode: 'e@q' } } }],
])('the way to an event reads "%s"', (path, more) => expect(parentPath(more)).toBe(path))

test('an attachment is known by its key, then by its id; locked ones never enter', async () => {
  const attachments = [
    file('a'),
    file('b', { key: 'k' }),
    { idCode: '' },
    file('x', { classCodes: [ATTACHMENT_LOCKED] }),
    file('c'),
  ]
  await recents.bulkAddRecentAttachment({ attachments, owner: event(1, { classCodes: [EventClass.Event] }) })
  expect(await ids()).toBe('c b a')
  expect((await recents.getRecentAttachments())![0]!.owner).toEqual({ idCode: 'e@1', title: '事项：事项1' })

  await recents.addRecentAttachment({ object: file('other', { key: 'k', filename: '改名.pdf' }) })
  expect(await ids()).toBe('b c a')
  expect((await recents.getRecentAttachments())![0]!.filename).toBe('改名.pdf')
  const write = vi.spyOn(storage, 'set')
  await recents.addRecentAttachment({ object: file('b') })
  await recents.delRecentAttachment({ object: file('none') })
  expect(write).not.toHaveBeenCalled()
  await recents.bulkDelRecentAttachment({ attachments: [file('b'), file('none')] })
  expect(write).toHaveBeenCalledTimes(1)
  expect(await ids()).toBe('c a')
  write.mockRestore()
})

test('the lists are each user’s own, survive a restart, and start over when they can’t be read', async () => {
  await recents.addRecentDEvent({ object: event(1) })
  clearEverythingOfTheUser()
  expect(await recents.getRecentDEvents()).toMatchObject([{ idCode: 'e@1', accessTime: expect.any(String) }])
  clearEverythingOfTheUser()
  fillSubject({ idCode: 'u@2_2' })
  expect(await recents.getRecentDEvents()).toEqual([])
  localStorage.setItem($utils.getSettingKey_person('recent_attachments'), '[{')
  await recents.addRecentAttachment({ object: file('a') })
  expect(await ids()).toBe('a')
})
