// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { network } from '@/kit/http'
import { answerRequests } from '@/kit/testing'
import { ContentClass, EventClass, LinkRight, MemberClass } from '@/model/eventClasses'
import { getEventContentLinks, saveEventContent } from '@/model/eventCodes'
import { isGranted, type ContentLink, type DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import { demoId } from '../../../server/demo/ids'
import { personId } from '../../../server/demo/people'
import { addContent, addItem } from '../../../server/features/events/write'
import { startTeam } from '../../../server/testTeam'
import { QNCacheUtils } from './eventCache'
import { eventCopies } from './eventCopies'
import { copyOf, saveCopy } from './eventCopiesInUse'
import { selfOf, type LoadEventOptions } from './eventLoad'
import { readAhead, readEventAhead } from './eventsAhead'
import { subscribe, unsubscribe } from '../bus'
import { SESSION_ENDED } from '../reply'
import { clearEverythingOfTheUser } from '../signOut'
import { actAs } from '../testing'
import { QNUserCache } from '../userCache'

const team = startTeam()
const idCode = demoId(EventClass.Event, '秋季新品发布会')

/** Opens the event as a page does, and tells what the page was told, with the title that it showed then. */
async function open(event: DEvent = { idCode }, more: LoadEventOptions = {}) {
  const heard: string[] = []
  const hear = (name: string) => (shown: DEvent) => void heard.push(`${name} ${shown.title}`)
  const events = {
    onEventCacheLoaded: hear('copy'),
    onEventSelfLoaded: hear('self'),
    onEventAuthLoaded: hear('auth'),
    onEventMemberLoaded: hear('members'),
    onEventConentLinkLoaded: hear('links'),
    onEventSubEventLinkLoaded: hear('subEvents'),
    onEventUpdated: (shown: DEvent, full: boolean) => void heard.push(`updated ${shown.title} ${full}`),
  }
  await QNCacheUtils.loadEventAll(event, { ...more, events })
  return { event, heard }
}

const setTitle = (title: string) => team.call('周敏', saveEventContent, { object: { idCode }, vars: { title } })

test('the first load reports its parts, later ones show the copy first and then what changed', async () => {
  actAs(team, '周敏')
  const { event, heard } = await open()
  const stages = ['self', 'auth', 'members', 'links', 'subEvents']
  expect(heard).toEqual(stages.map(stage => `${stage} 秋季新品发布会`))
  expect(event).toMatchObject({ _memberCount: { count: 8 }, invitations: [{ remarkName: '场地经理 刘畅' }] })
  expect(isClass(event.members![0], MemberClass.Owner)).toBe(true)
  expect(isGranted(event.contentLinks![0], LinkRight.editContent)).toBe(true)

  expect((await open()).heard).toEqual(['copy 秋季新品发布会', 'updated 秋季新品发布会 false'])
  await setTitle('秋季发布会')
  expect((await open()).heard).toEqual(['copy 秋季新品发布会', 'updated 秋季发布会 true'])
  expect((await open({ idCode }, { disableCache: true })).heard).toHaveLength(stages.length)
  await setTitle('秋季新品发布会')
})

test('a page that has a copy is drawn before the server is asked', async () => {
  actAs(team, '周敏')
  await open()
  const { fetch } = network
  const order: string[] = []
  answerRequests((url, call) => (order.push('asked'), fetch(url, call)))
  const event: DEvent = { idCode }
  await QNCacheUtils.loadEventAll(event, { events: { onEventCacheLoaded: () => void order.push('copy') } })
  expect(order.slice(0, 2)).toEqual(['copy', 'asked'])
})

test('a copy gives nobody the name back that he had when it was stored', async () => {
  actAs(team, '周敏')
  await open()
  const li = { idCode: personId('李晓明') }
  QNUserCache.updateUserInfo({ ...li, name: '李晓' })
  const names: string[] = []
  await QNCacheUtils.loadEventAll(
    { idCode },
    { events: { onEventCacheLoaded: () => names.push(QNUserCache.getUserName(li)) } },
  )
  expect([...names, QNUserCache.getUserName(li)]).toEqual(['李晓', '李晓明'])
})

test('what a card has loaded of its content comes with the next copy', async () => {
  actAs(team, '周敏')
  const { event } = await open()
  const [link] = event.contentLinks!
  Object.assign(link!.content!, { items: ['a'] })
  await QNCacheUtils.updateContentLinkCache(link!.source!, link!)
  const next = await open()
  const { content } = next.event.contentLinks![0]! as { content?: { items?: string[] } }
  expect(content).toMatchObject({ items: ['a'], idCode: link!.content!.idCode })
  // what is only typed there stays on its screen
  content!.items![0] = 'typed'
  expect((await open()).event.contentLinks![0]!.content).toMatchObject({ items: ['a'] })
})

test('a copy that went another way is right again once the server has answered', async () => {
  actAs(team, '周敏')
  const { event } = await open()
  await QNCacheUtils.updateEventSelfCache({ ...event, title: '冬季新品发布会' })
  expect((await open()).heard[0]).toBe('copy 冬季新品发布会')
  expect((await open()).heard[0]).toBe('copy 秋季新品发布会')
})

test('who needs the record of an event on the screen has the one that its page loaded', async () => {
  actAs(team, '周敏')
  const { event } = await open()
  await setTitle('秋季发布会')
  expect((await selfOf(event)).title).toBe('秋季新品发布会')
  expect((await selfOf({ idCode })).title).toBe('秋季发布会')
})

test('a reload keeps the records that the screen is bound to', async () => {
  actAs(team, '周敏')
  const { event } = await open()
  const links = [...event.contentLinks!]
  const { content, members } = event
  await open(event, { hideLoading: true, reload: true })
  expect([event.content === content, event.members === members]).toEqual([true, true])
  expect(event.contentLinks!.every((link, n) => link === links[n])).toBe(true)
})

test('of two loads at once only the later one counts', async () => {
  actAs(team, '周敏')
  await QNCacheUtils.removeEventCacheAll({ idCode })
  const event: DEvent = { idCode }
  const [first, second] = await Promise.all([open(event), open(event)])
  expect([first.heard, second.heard.length]).toEqual([[], 5])
})

test('copies end with the right to see the event, and with the session', async () => {
  actAs(team, '何佳怡')
  await open()
  team.server.db.run('DELETE FROM eventMembers WHERE event = ? AND user = ?', idCode, personId('何佳怡'))
  await expect(team.call('何佳怡', getEventContentLinks, { object: { idCode } })).rejects.toThrow()
  await expect(open()).rejects.toThrow('没有权限查看')
  const again: string[] = []
  const events = { onEventCacheLoaded: () => again.push('copy') }
  await expect(QNCacheUtils.loadEventAll({ idCode }, { events })).rejects.toThrow()

  actAs(team, '周敏')
  await open()
  clearEverythingOfTheUser()
  actAs(team, '周敏')
  expect([again, (await open()).heard[0]]).toEqual([[], 'self 秋季新品发布会'])
})

test('an event that was read ahead shows with its first contents before the server answers', async () => {
  clearEverythingOfTheUser()
  actAs(team, '周敏')
  await readEventAhead({ idCode })
  const texts: string[] = []
  const onEventCacheLoaded = ({ contentLinks }: DEvent) => texts.push(JSON.stringify(contentLinks))
  await QNCacheUtils.loadEventAll({ idCode }, { events: { onEventCacheLoaded } })
  expect(texts[0]).toContain('邀请函设计与寄送')
  // its time, with which nearly every event begins
  expect(texts[0]).toContain('"memberTotal":')
})

test('a list that would keep the phone busy is left for the tap', async () => {
  clearEverythingOfTheUser()
  actAs(team, '周敏')
  const kind = ContentClass.SubEventList
  const creator = personId('周敏')
  for (const lines of [50, 51]) {
    const { content } = addContent(team.server, { event: idCode, kind, creator, title: `${lines}`, position: 0 })
    for (let line = 0; line < lines; line++)
      addItem(team.server, { list: content, kind: ContentClass.SubEventItem, creator, title: '一行' })
  }
  await readEventAhead({ idCode })
  const links = (await copyOf({ idCode }))!.links as ContentLink<{ items?: unknown[] }>[]
  const read = (title: string) => links.find(link => link.title === title)!.content!.items?.length
  expect([read('50'), read('51')]).toEqual([50, undefined])
})

test('lists that stand side by side are both read ahead, whichever came last', async () => {
  clearEverythingOfTheUser()
  actAs(team, '周敏')
  const other = demoId(EventClass.Event, '城南门店翻新')
  readAhead([{ idCode }])
  readAhead([{ idCode: other }])
  for (const event of [{ idCode }, { idCode: other }]) await expect.poll(() => copyOf(event)).toBeTruthy()
})

test('a copy with many lines is stored once the user has left the app, since that holds a phone up', async () => {
  actAs(team, '周敏')
  onTestFinished(() => void vi.restoreAllMocks())
  const stored = vi.spyOn(eventCopies, 'set')
  const items = Array.from({ length: 501 }, (_, n) => ({ idCode: `task ${n}` }))
  const copy = { self: {}, auth: {}, members: [] }
  saveCopy({ idCode: 'long' }, { ...copy, links: [{ idCode: 'link', content: { idCode: 'list', items } }] })
  saveCopy({ idCode: 'short' }, { ...copy, links: [] })
  // copies of earlier tests may still be on their way
  const keys = () => stored.mock.calls.flatMap(([key]) => /(long|short)$/.exec(key)?.[0] ?? [])
  await expect.poll(keys).toEqual(['short'])
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  expect(keys()).toEqual(['short', 'long'])
})

test('who was signed out by the server hears of it by what he does himself, not by what is read ahead', async () => {
  clearEverythingOfTheUser()
  actAs(team, '周敏')
  const heard: string[] = []
  const token = subscribe(SESSION_ENDED, null, () => void heard.push('ended'))
  team.server.db.run('DELETE FROM sessions')
  await expect(readEventAhead({ idCode })).rejects.toThrow()
  // the bus delivers on a turn of its own
  await new Promise(resolve => setTimeout(resolve))
  expect(heard).toEqual([])
  await expect(open()).rejects.toThrow()
  await expect.poll(() => heard).toContain('ended')
  unsubscribe(token)
})
