// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest'
import { storage } from '@/kit/storage'
import { answerRequests, fakeDevice, hearVoices } from '@/kit/testing'
import { voices } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { getEventContentLinks, getEventDetail, getEventSelf as eventSelf } from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { projectListMine } from '@/model/home'
import { $utils } from '@/services'
import { QNCacheUtils } from '@/services/eventCopies/eventCache'
import { contentSettings } from '@/services/settings'
import { clearEverythingOfTheUser } from '@/services/signOut'
import { actAs } from '@/services/testing'
import { demoId } from '../../../server/demo/ids'
import { workspaceId } from '../../../server/demo/people'
import { templateId } from '../../../server/demo/templates'
import { startTeam } from '../../../server/testTeam'
import { PubsubTags } from '@/event/tags'
import { addDEventOfEvent } from './page/toolActions'
import { lockLink } from './contents/actions'
import { newConferenceWithDialog, newDraftWithDialog, newProjectWithDialog, toRoot } from './drafts/actions'
import { getEventSelf, queryEventInfo } from './page/loadActions'
import { addRecentDEvent, getRecentDEvents } from './lists/actions'
import {
  delContentLinkWithConfirm,
  delDEvent,
  delDEventWithConfirm,
  delRepeatedWithConfirm,
} from './page/removingActions'
import { revokeSigning, unlockEvent, withdrawSigning } from './signing/actions'
import { delCommentWithConfirm } from './comments/actions'
import { newProjectByTemplate } from './templates/actions'
import { finishDEvent, saveEventContent, setDEventTitle } from './page/headActions'

const team = startTeam()
const launch = { idCode: demoId(EventClass.Event, '秋季新品发布会') }
const opened: unknown[] = []
vi.spyOn($utils.uiService, 'enterField').mockImplementation(async (_, params) => !!opened.push(params?.object))

/** What the user does in the editor of a new event. */
const writer = vi.hoisted(() => ({ write: (event: DEvent) => Promise.resolve(event) }))
vi.mock('@/services/dialogs', async original => ({
  ...(await original<object>()),
  // the editor's opener knows what was saved
  answerOf: async (_editor: unknown, { object }: { object: DEvent }) =>
    Object.assign(object, await writer.write(object)),
}))
const writes = (title: string) => async (object: DEvent) => (await saveEventContent({ object, vars: { title } })).result

afterEach(() => {
  opened.length = 0
  vi.useRealTimers()
})

const workspace = async (name = '山岚设计') => {
  const { result } = await $utils.uiService.executeBffAction('kelbo.config.admin.team.bff.team.getMyTeamsWithState')
  await $utils.QNUserCache.initTeams((result as typeof $utils.QNUserCache.teams).filter(known => known.name === name))
}
const mine = async () =>
  (await team.call('林可欣', projectListMine, { vars: { from: 0, size: 50 } })).map(({ title }) => title)

test('a new project opens once it is written; who gives up has made none, and no list ever showed it', async () => {
  actAs(team, '林可欣')
  await workspace()
  const before = await mine()
  writer.write = async () => {
    expect(await mine()).toEqual(before)
    return Promise.reject()
  }
  await expect(newProjectWithDialog()).rejects.toBeUndefined()
  expect([await mine(), opened]).toEqual([before, []])

  writer.write = writes('年会节目单')
  const project = await newProjectWithDialog()
  expect(opened).toEqual([project])
  expect(await mine()).toEqual(['年会节目单', ...before])
})

test('who is a member isn’t asked to make a workspace while his own are still on their way', async () => {
  clearEverythingOfTheUser()
  actAs(team, '何佳怡')
  let offered: string[] = []
  fakeDevice(voices, {
    async actionSheet({ items }) {
      offered = items
      return -1
    },
  })
  await expect(newProjectWithDialog()).rejects.toBeUndefined()
  expect(offered).toEqual(['山岚设计', '客户成功部', '人力资源'])
})

test('the add button offers what can be added, and runs an only command at once', async () => {
  actAs(team, '林可欣')
  await workspace()
  const offered: ActionRecord[] = []
  await addDEventOfEvent({ popupMenu: actions => offered.push(...actions) })
  expect(offered.map(({ name }) => name)).toEqual(['新建项目', '新建汇议', '新建笔记', '添加日程', '近期日程'])

  vi.spyOn($utils.uiService, 'queryAction').mockResolvedValueOnce({ result: offered.slice(0, 1) })
  writer.write = writes('招聘复盘')
  await addDEventOfEvent()
  expect(await mine()).toContain('招聘复盘')
})

test('a conference opens and a draft stays in its list; a workspace that refuses drafts is asked for again', async () => {
  actAs(team, '林可欣')
  await workspace()
  const heard = hearVoices()
  writer.write = writes('月度例会')
  const event = await newConferenceWithDialog()
  expect(event.classCodes).toContain(EventClass.Conference)

  const space = $utils.getSettingKey_person('global.default.space')
  storage.set(space, workspaceId('采购与供应'))
  await expect(newDraftWithDialog()).rejects.toThrow('没有加入该工作间')
  expect([heard.toasts, storage.get(space)]).toEqual([['没有加入该工作间'], ''])
  const draft = await newDraftWithDialog()
  expect(draft.classCodes).toContain(EventClass.Draft)
  expect([opened, draft.tenant?.idCode]).toEqual([[event], workspaceId('山岚设计')])
  // who has only one wasn't asked, and will be once he has another
  expect(storage.get(space)).toBe('')
})

test('an event that its user has deleted isn’t offered among the latest ones any more', async () => {
  actAs(team, '林可欣')
  await workspace()
  writer.write = writes('临时想法')
  const draft = await newDraftWithDialog()
  await addRecentDEvent({ object: draft })
  const latest = async () => (await getRecentDEvents())?.map(({ title }) => title)
  expect(await latest()).toContain('临时想法')
  await delDEvent({ object: draft })
  expect(await latest()).not.toContain('临时想法')
})

test('whoever deletes what people have signed is told so first, and may leave it at either question', async () => {
  actAs(team, '王雨桐')
  const title = '官网与小程序改版'
  const object = { idCode: demoId(EventClass.Event, title), title }
  const questions = ['确定要删除 官网与小程序改版 吗?', '将一并删除1项签约，\n确定全部删除?']
  for (const refused of questions) {
    fakeDevice(voices, { modal: async ({ content }) => ({ confirm: content !== refused }) })
    await expect(delDEventWithConfirm({ object })).rejects.toBeUndefined()
  }
  await team.call('王雨桐', eventSelf, { object })
  const heard = hearVoices()
  await delDEventWithConfirm({ object })
  expect(heard.questions).toEqual(questions)
})

test.each([
  ['deletes a series', delRepeatedWithConfirm],
  ['deletes a content', delContentLinkWithConfirm],
  ['deletes a comment', delCommentWithConfirm],
  ['unlocks an event', unlockEvent],
  ['withdraws a contract', withdrawSigning],
  ['revokes a contract', revokeSigning],
])('nobody who gives up the question %s', async (_what, act) => {
  const { questions } = hearVoices({ modal: { confirm: false } })
  const asked = vi.fn(() => Response.json({}))
  answerRequests(asked)
  await expect(act({ object: launch as never })).rejects.toBeUndefined()
  expect([questions.length, asked.mock.calls]).toEqual([1, []])
})

test('whoever deletes a folded list is told how much goes with it', async () => {
  actAs(team, '周敏')
  const { contentLinks } = await team.call('周敏', getEventContentLinks, { object: launch })
  const object = contentLinks.find(({ contentClassCode }) => contentClassCode === ContentClass.CheckList)!
  const asked: (string | undefined)[] = []
  fakeDevice(voices, { modal: async ({ content }) => ({ confirm: asked.push(content) < 2 }) })
  await expect(delContentLinkWithConfirm({ object })).rejects.toBeUndefined()
  expect(asked).toEqual(['确定要删除此内容吗?', '该列表下共有 4 个子项，\n确定全部删除?'])
})

test('a lock that the server refuses doesn’t stay on the screen', async () => {
  actAs(team, '何佳怡')
  const { contentLinks } = await team.call('何佳怡', getEventContentLinks, { object: launch })
  const link = contentLinks.find(({ contentClassCode }) => contentClassCode === ContentClass.CheckList)!
  const { writeable, readonly } = link
  const locking = lockLink({ object: link })
  expect(link).toMatchObject({ writeable: false, readonly: true })
  await expect(locking).rejects.toThrow('只有创建人可以锁定')
  expect(link).toMatchObject({ writeable, readonly })
})

test('a refused title goes out to the views at once, and is taken back; the page finds out what may still be done', async () => {
  actAs(team, '何佳怡')
  const shown: (string | undefined)[] = []
  const token = $utils.subscribe(PubsubTags.DEventTitleStateChanged, EventClass.Event, (_, { title }) =>
    shown.push(title),
  )
  const asked: unknown[] = []
  const refreshing = $utils.subscribe(PubsubTags.DEventRefresh, '', (_, told) => asked.push(told?.object))
  const object = { ...launch, classCodes: [EventClass.Event], title: '我的发布会' }
  await expect(saveEventContent({ object, vars: { title: object.title } })).rejects.toThrow('没有权限')
  await expect.poll(() => shown).toEqual(['我的发布会', '秋季新品发布会'])
  await expect(finishDEvent({ object })).rejects.toThrow('没有权限')
  expect(shown).toHaveLength(2)
  await expect.poll(() => asked).toEqual([launch, launch])
  for (const each of [token, refreshing]) $utils.unsubscribe(each)
})

test('a title that can’t reach the server goes back to the one last loaded', async () => {
  actAs(team, '周敏')
  const object = { ...launch } as DEvent
  await QNCacheUtils.loadEventAll(object)
  answerRequests(() => Promise.reject(new TypeError('Failed to fetch')))
  hearVoices()
  const shown: (string | undefined)[] = []
  const token = $utils.subscribe(PubsubTags.DEventTitleBarRefresh, EventClass.Event, (_, { title }) =>
    shown.push(title),
  )
  await expect(setDEventTitle({ object: { ...object, title: '秋季发布' } })).rejects.toThrow()
  await expect.poll(() => shown).toEqual(['秋季发布', '秋季新品发布会'])
  $utils.unsubscribe(token)
})

test('queries fill the given record, and hand it back untouched when they fail', async () => {
  actAs(team, '周敏')
  const object = { ...launch, serialNo: '7' } as DEvent
  expect(await queryEventInfo({ object })).toBe(object)
  expect(object).toMatchObject({ title: '秋季新品发布会', serialNo: '7' })
  const unknown = { idCode: 'nothing' } as DEvent
  await expect(queryEventInfo({ object: unknown })).rejects.toBe(unknown)
  await expect(getEventSelf({ object: unknown })).rejects.toThrow('事项不存在')
})

test('a project from a template opens with its contents; a refused template leaves no project behind', async () => {
  actAs(team, '林可欣')
  await contentSettings.load()
  const heard = hearVoices()
  const templateInfo = { idCode: templateId('招聘流程'), tenant: { idCode: workspaceId('山岚设计') } }
  expect(await newProjectByTemplate({ templateInfo })).toBe(true)
  const [project] = opened as [DEvent]
  const { title, contentLinks } = await team.call('林可欣', getEventDetail, { object: project })
  expect([title, contentLinks!.slice(0, 2).map(link => link.title)]).toEqual(['招聘流程', ['任务', '当天确认']])

  const before = await mine()
  expect(await newProjectByTemplate({ templateInfo, template: { idCode: 'older' } })).toBe(false)
  expect([await mine(), heard.toasts, opened]).toEqual([before, ['模版已更新，请重新选择'], [project]])
})

/** The template's server as it behaves here: it never gets done. */
function busyServer(creation: object) {
  const calls: string[] = []
  contentSettings.merge({ 'style.hint': { busy: { needRefresh: true } } })
  answerRequests(url => {
    const code = new URL(url).pathname.split('/').pop()!
    calls.push(code.split('.').pop()!)
    const result = code.endsWith('event-info') ? [{ classCodes: ['busy'] }] : creation
    return Response.json({ returnCode: 'SUCCESS', returnContent: { result, status: 'OK' } })
  })
  return calls
}
const templateInfo = { idCode: 'template', tenant: { idCode: 'team' } }

test('a project that its template never finishes opens after ten minutes', async () => {
  vi.useFakeTimers()
  hearVoices()
  const calls = busyServer({ idCode: 'new' })
  const start = Date.now()
  const made = newProjectByTemplate({ templateInfo })
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  expect(opened).toEqual([])
  await vi.advanceTimersByTimeAsync(6 * 60_000)
  expect([await made, opened, Date.now() - start]).toEqual([true, [{ idCode: 'new' }], 11 * 60_000])
  expect(calls.slice(-1)).toEqual(['applyWithInfo'])
})

test('a refused project from a template says why and reports no success', async () => {
  const heard = hearVoices()
  busyServer({ error: { code: 'full', message: '项目数量已达上限' } })
  expect(await newProjectByTemplate({ templateInfo })).toBe(false)
  expect([heard.toasts, heard.isLoading, opened]).toEqual([['项目数量已达上限'], false, []])
})

test('a task leaves its workspace for another one only after a question', async () => {
  const task = { idCode: demoId(EventClass.Event, '秋季新品发布会 媒体与嘉宾名单') }
  actAs(team, '周敏')
  const tenant = { idCode: workspaceId('山岚设计') }
  const object = { ...task, title: '媒体与嘉宾名单', tenant }
  const rootOf = async () => (await team.call('周敏', eventSelf, { object: task })).root
  const heard = hearVoices({ modal: { confirm: false } })
  await workspace('人力资源')
  await expect(toRoot({ object })).rejects.toBeUndefined()
  expect([heard.questions, await rootOf()]).toEqual([
    [expect.stringContaining('“人力资源”')],
    expect.objectContaining(launch),
  ])
  await workspace()
  await toRoot({ object })
  expect([heard.questions.length, await rootOf()]).toEqual([1, {}])
})
