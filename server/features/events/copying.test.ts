import { expect, test } from 'vitest'
import { checkItemToSubEvent } from '@/model/checkList'
import type { BffCode } from '@/model/codes'
import * as comments from '@/model/comments'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as events from '@/model/eventCodes'
import type { ContentLink, DEvent } from '@/model/events'
import * as members from '@/model/members'
import { queryAction } from '@/model/menus'
import * as moving from '@/model/moving'
import * as schedules from '@/model/schedules'
import { itemToSubEvent } from '@/model/subEvents'
import * as templates from '@/model/templates'
import { demoId } from '../../demo/ids'
import { personId, workspaceId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'
import type { ContentRow, EventMemberRow, EventRow, ItemRow } from './tables'

const team = startTeam()
const { call } = team
/** led by 李晓明, with 赵一帆, 周敏 and 孙浩然 */
const shop = { idCode: demoId(EventClass.Event, '城南门店翻新') }

const linksOf = async (name: Name, object: object) =>
  (await call(name, events.getEventContentLinks, { object })).contentLinks
const itemsOf = async (name: Name, { content }: ContentLink) =>
  (await call(name, events.queryRequirements, { vars: { idCode: content!.idCode } }))[0]!.items

/** All that somebody reads in an event and below it: titles, lines and what was said about them. */
async function readBy(name: Name, object: { idCode: string }): Promise<string> {
  const said = async (target?: { idCode?: string }) =>
    (await call(name, comments.listComments, { object: target })).map(({ text = '' }) => text)
  const self = await call(name, events.getEventSelf, { object }).catch(() => undefined)
  if (!self) return ''
  const words = [self.title ?? '', ...(await said(self.content))]
  for (const link of await linksOf(name, object)) {
    const shown = (link.content as moving.SubEventContent).event
    words.push(link.title ?? '', shown?.title ?? '', ...(await said(link.content)))
    if (shown) words.push(await readBy(name, shown))
    for (const { idCode, title = '', event } of await itemsOf(name, link)) {
      if (event?.parent?.idCode === object.idCode) words.push(await readBy(name, event))
      words.push(title, ...(event ? [] : await said({ idCode })))
    }
  }
  return words.join(' ')
}

/** What adds a content of each kind that an event may have. */
async function toolsOf(name: Name, object: object) {
  const tools = await call(name, queryAction, { object, group: 'cmd.content', tag: EventClass.Event })
  return Object.fromEntries(
    tools.flatMap(({ functionCode, clientOptions }) => {
      const kind = clientOptions?.contentClassCode as string | undefined
      return kind ? [[kind, () => call(name, functionCode as BffCode<unknown, ContentLink>, { object })]] : []
    }),
  )
}

const say = async (name: Name, target: object, text: string) => {
  const comment = await call(name, comments.addComment, { vars: { object: { target } } } as never)
  await call(name, comments.saveComment, { vars: { object: { ...comment, text } } })
}

const HIDDEN = ['悄悄的清单', '私下问价', '私下比价', '悄悄说清单', '悄悄说任务', '悄悄说问价']
const OPEN = ['消防通道无遮挡', '吧台木作安装', '大声说清单', '大声说任务', '大声说消防']

/** A check list and a task list of 赵一帆's that only 李晓明 sees as well, beside those that are for all. */
async function secretLists() {
  const { [ContentClass.CheckList]: addChecks, [ContentClass.SubEventList]: addTasks } = await toolsOf('赵一帆', shop)
  const [checks, tasks] = [await addChecks!(), await addTasks!()]
  const line = await call('赵一帆', events.addCheckItem, { object: checks.content, vars: { title: '私下问价' } })
  await call('赵一帆', events.addSubEventItem, { object: tasks.content, vars: { title: '私下比价' } })
  const vars = { isPrivate: 2, whiteList: [{ idCode: personId('李晓明') }] }
  for (const object of [checks, tasks]) await call('赵一帆', events.setLinkPrivate, { object, vars })
  await call('赵一帆', events.setLinkTitle, { object: checks, vars: { title: '悄悄的清单' } })
  const all = await linksOf('李晓明', shop)
  const open = (kind: string) => all.find(link => link.contentClassCode === kind && !link.isPrivate)!
  const [openChecks, openTasks] = [open(ContentClass.CheckList), open(ContentClass.SubEventList)]
  await say('李晓明', line, '悄悄说问价')
  await say('李晓明', (await itemsOf('李晓明', openChecks))[0]!, '大声说消防')
  await say('李晓明', checks.content!, '悄悄说清单')
  await say('李晓明', tasks.content!, '悄悄说任务')
  await say('李晓明', openChecks.content!, '大声说清单')
  await say('李晓明', openTasks.content!, '大声说任务')
  return { checks: [checks, openChecks], tasks: [tasks, openTasks] }
}
type Lists = Awaited<ReturnType<typeof secretLists>>

async function newProject() {
  const project = await call('李晓明', events.newEvent, { vars: {} })
  const people = (['赵一帆', '周敏', '孙浩然'] as const).map(name => ({ user: { idCode: personId(name) } }))
  await call('李晓明', members.addEventMembers, { object: project, vars: { members: people } })
  return project
}

const turnAll = (code: BffCode<unknown>, kind: keyof Lists) => async (lists: Lists) => {
  for (const object of lists[kind]) await call('李晓明', code, { object })
  return shop
}
const turnLines = (kind: keyof Lists, turn: (object: events.ListItem) => Promise<unknown>) => async (lists: Lists) => {
  for (const list of lists[kind]) for (const line of await itemsOf('李晓明', list)) await turn(line)
  return shop
}
const bringAll = (code: BffCode<unknown, events.Refused>, name: 'moveList' | 'copyList') => async (lists: Lists) => {
  const target = await newProject()
  expect(await call('李晓明', code, { target, [name]: [...lists.checks, ...lists.tasks] })).toEqual({})
  return target
}

test.each<[string, (lists: Lists) => Promise<DEvent & { idCode: string }>, unsaid?: boolean]>([
  ['each line of a check list becomes a task', turnAll(moving.checkListToTasks, 'checks')],
  ['a check list goes into a task', turnAll(moving.checkListToTask, 'checks')],
  ['each task of a list becomes a card', turnAll(moving.taskListToCards, 'tasks')],
  ['a task list goes into a task', turnAll(moving.taskListToTask, 'tasks')],
  ['single lines become tasks', turnLines('checks', object => call('李晓明', checkItemToSubEvent, { object }))],
  ['single tasks become cards', turnLines('tasks', object => call('李晓明', itemToSubEvent, { vars: { object } }))],
  ['lists move', bringAll(events.moveCheckLists, 'moveList')],
  ['lists are copied', bringAll(events.copyCheckLists, 'copyList'), true],
])('%s, and what comes of them is for the same people', async (_way, turn, unsaid) => {
  const place = await turn(await secretLists())
  const words = (all: string[]) => all.filter(word => !unsaid || (!word.includes('声说') && !word.includes('悄说')))
  for (const name of ['李晓明', '赵一帆', '周敏', '孙浩然'] as const) {
    const isIn = name === '李晓明' || name === '赵一帆'
    const read = await readBy(name, place)
    expect(
      [...HIDDEN, ...OPEN].filter(word => read.includes(word)),
      name,
    ).toEqual([...(isIn ? words(HIDDEN) : []), ...words(OPEN)])
  }
})

test('what stands in a private list is for the same people wherever it is brought, however deep it stood', async () => {
  const { tasks } = await secretLists()
  const task = (await itemsOf('赵一帆', tasks[0]!))[0]!.event!
  const inner = await (await toolsOf('赵一帆', task))[ContentClass.CheckList]!()
  await call('赵一帆', events.addCheckItem, { object: inner.content, vars: { title: '底价' } })
  const target = await newProject()
  const bring = (code: BffCode<unknown, events.Refused>, list: object) => call('李晓明', code, { target, ...list })
  expect(await bring(events.copyCheckLists, { copyList: [inner] })).toEqual({})
  expect(await bring(moving.copyEvents, { copyList: [task] })).toEqual({})
  expect(await bring(events.moveCheckLists, { moveList: [inner] })).toEqual({})
  expect(await bring(moving.moveEvents, { moveList: [task] })).toEqual({})
  for (const name of ['李晓明', '赵一帆', '周敏', '孙浩然'] as const) {
    const read = await readBy(name, target)
    const isIn = name === '李晓明' || name === '赵一帆'
    expect([read.includes('底价'), read.includes('私下比价')], name).toEqual([isIn, isIn])
  }
})

test('who belongs to a task by its project alone goes on seeing what is for him, whomever its maker ticks there', async () => {
  const { checks } = await secretLists()
  await call('赵一帆', moving.checkListToTask, { object: checks[0]! })
  const place = team.server.db.get<ContentRow>('SELECT * FROM contentLinks WHERE idCode = ?', checks[0]!.idCode)!.event
  await call('赵一帆', events.setLinkPrivate, { object: checks[0]!, vars: { isPrivate: 2, whiteList: [] } })
  expect(await readBy('李晓明', { idCode: place })).toContain('私下问价')
  const [list] = await linksOf('赵一帆', { idCode: place })
  const hint = { isPrivate: 2, whiteList: [{ idCode: personId('李晓明') }] }
  const object = await call('赵一帆', comments.addComment, { vars: { object: { target: list!.content!, ...hint } } })
  await call('赵一帆', comments.saveComment, { vars: { object: { idCode: object.idCode, text: '只对您说' } } })
  await call('赵一帆', comments.setCommentPrivate, { object, vars: { isPrivate: 2, whiteList: [] } })
  expect(await readBy('李晓明', { idCode: place })).toContain('只对您说')
  await call('赵一帆', events.setLinkPrivate, { object: checks[0]!, vars: { isPrivate: 1, whiteList: [] } })
  expect(await readBy('李晓明', { idCode: place })).not.toContain('私下问价')
})

/** The shop with every kind of content, of which people have done much already. */
async function busyShop() {
  await secretLists()
  const known = new Set((await linksOf('李晓明', shop)).map(link => link.contentClassCode))
  const tools = await toolsOf('李晓明', shop)
  for (const [kind, add] of Object.entries(tools)) if (!known.has(kind)) await add()
  const tasks = (await linksOf('李晓明', shop)).find(link => link.contentClassCode === ContentClass.SubEventList)!
  const [done, first, second] = (await itemsOf('李晓明', tasks)).map(({ event }) => event!)
  const bulkAdd = [{ pre: first!, post: second! }]
  await call('李晓明', events.setPreEvents, { object: shop, vars: { bulkAdd } } as never)
  const elsewhere = { idCode: demoId(EventClass.Event, '官网与小程序改版 旧链接跳转对照表') }
  await call('李晓明', moving.referEvents, { object: tasks.content, referList: [elsewhere] })
  for (const object of [shop, done!]) {
    await call('李晓明', events.addResult, { object, vars: { title: '成果' } })
    const result = (await linksOf('李晓明', object))
      .filter(link => link.contentClassCode === ContentClass.Result)
      .at(-1)!
    await call('李晓明', events.saveResult, { vars: { object: { ...result.content, text: '验收通过' } } } as never)
  }
  const span = (await linksOf('李晓明', shop)).find(link => link.contentClassCode === ContentClass.TimeSection)!
  await call('李晓明', events.setTimeSection, { object: span, vars: { startTime: '2030-01-04T01:00:00Z' } })
  return elsewhere
}

/** All that was written for an event and what stands below it. */
function recordsOf({ idCode }: { idCode: string }) {
  const { db } = team.server
  const all = db.all<EventRow>('SELECT * FROM events WHERE idCode = ?1 OR root = ?1', idCode)
  const within = `(SELECT idCode FROM events WHERE ?1 IN (idCode, root))`
  const links = db.all<ContentRow>(`SELECT * FROM contentLinks WHERE event IN ${within}`, idCode)
  const lines = `SELECT listItems.* FROM listItems JOIN contentLinks ON content = list WHERE contentLinks.event IN ${within}`
  const people = db.all<EventMemberRow>(`SELECT * FROM eventMembers WHERE event IN ${within}`, idCode)
  const waiting = db.all(`SELECT * FROM preEvents WHERE pre IN ${within} AND post IN ${within}`, idCode)
  return { all, links, lines: db.all<ItemRow>(lines, idCode), people, waiting }
}

const tenant = { idCode: workspaceId('山岚设计') }
const ofTeam = async () => {
  const info = await call('周敏', templates.addTemplate, { tenant, vars: { event: shop } })
  return call('周敏', templates.getEditingVersion, { object: info })
}
async function applied(version: { idCode: string }) {
  const info = team.server.db.get<{ idCode: string }>(
    'SELECT idCode FROM templateInfos WHERE editingVersion = ?',
    version.idCode,
  )!
  await call('周敏', templates.setTemplate, { vars: { idCode: info.idCode, title: '翻新' } })
  await call('周敏', templates.publishTemplate, { object: info })
  const project = await newProject()
  await call('李晓明', events.applyTemplateInfo, { vars: { object: project, templateInfo: info } })
  return project
}
async function editedAgain() {
  await applied(await ofTeam())
  const info = team.server.db.get<{ idCode: string }>("SELECT idCode FROM templateInfos WHERE title = '翻新'")!
  return call('周敏', templates.getEditingVersion, { object: info })
}
const ofHisOwn = async () => {
  const { treeNodes } = await call('李晓明', templates.queryTemplateTree, { vars: shop })
  const linkIdCodes = treeNodes.map(({ id }) => id)
  const subItemIdCodes = treeNodes.flatMap(({ children }) => children.map(({ id }) => id))
  const vars = { title: '翻新', event: shop, object: {}, linkIdCodes, subItemIdCodes, subItemEventIdCodes: [] }
  await call('李晓明', templates.saveTemplate, { vars })
  return (await call('李晓明', templates.queryOwnTemplates, { vars: {} }))[0]!
}
const copied = async (target: { idCode: string }) => {
  await call('李晓明', moving.copyEvents, { target, copyList: [shop] })
  return target
}

test.each([
  ['a copy', async () => copied(await newProject())],
  ['a template of a workspace', ofTeam],
  ['what is applied from it', async () => applied(await ofTeam())],
  ['the template when it is edited again', async () => editedAgain()],
] as const)('%s has the lines that became tasks, once', async (_what, make) => {
  const checks = (await linksOf('李晓明', shop)).find(link => link.contentClassCode === ContentClass.CheckList)!
  const before = await itemsOf('李晓明', checks)
  await call('李晓明', checkItemToSubEvent, { object: before[0]! })
  const titles = before.map(({ title }) => title)
  const { all, lines } = recordsOf(await make())
  const named = lines.filter(({ kind }) => kind.startsWith(ContentClass.CheckItem))
  expect(named.map(({ title }) => title)).toEqual(titles)
  const tasks = all.filter(({ title }) => title === titles[0])
  expect(tasks.map(({ idCode }) => idCode)).toEqual([named[0]!.event])
})

test.each([
  ['a copy', async () => copied(await newProject()), false, false],
  ['a copy in a template', async () => copied(await call('李晓明', events.newTemplate, { vars: {} })), true, false],
  ['a template of a workspace', ofTeam, true, false],
  ['a template of his own, for which he ticks each line', ofHisOwn, true, true],
] as const)('%s begins anew', async (_what, make, isTemplate, tellsOfElsewhere) => {
  const elsewhere = await busyShop()
  const { all, links, lines, people, waiting } = recordsOf(await make())
  expect(all.filter(({ finished }) => finished)).toEqual([])
  expect(lines.filter(({ finished }) => finished)).toEqual([])
  expect([people.filter(({ executor }) => executor).length, waiting.length]).toEqual([0, 1])
  if (isTemplate) expect(people.length).toBe(1)

  const living = new Set(all.map(({ idCode }) => idCode))
  const outside = lines.flatMap(({ event }) => (event && !living.has(event) ? event : []))
  expect(outside).toEqual(isTemplate ? [] : [elsewhere.idCode])
  expect(all.some(({ title }) => title === '旧链接跳转对照表')).toBe(tellsOfElsewhere)

  const written = JSON.stringify([links, lines, all])
  expect(written).toContain('门店停业两周')
  expect(HIDDEN.filter(word => written.includes(word))).toEqual([])
  const answers = ['验收通过', '2030-01-04', 'fieldsInfo'].filter(answer => written.includes(answer))
  expect(answers).toEqual(isTemplate ? [] : ['验收通过', '2030-01-04', 'fieldsInfo'])
  expect(all.some(({ startTime, endTime }) => startTime ?? endTime)).toBe(!isTemplate)
})

test('a copy repeats as its event does, and is confirmed by whoever makes it', async () => {
  const [memo, target] = [
    await call('李晓明', schedules.newMemo, { vars: { startDate: '2030-01-07' } }),
    await newProject(),
  ]
  const dateOf = async (object: object) => (await linksOf('李晓明', object))[0]!.content!
  const rulesOf = async (object: object) =>
    (await call('李晓明', schedules.scheduleRules, { vars: await dateOf(object) }))[0]!
  const object = await dateOf(memo)
  const weekly = { repeatUnit: 2, repeatDayList: [1, 3] }
  await call('李晓明', events.setTimeSection, { object, vars: { ...(await rulesOf(memo)), ...weekly } })
  await call('李晓明', schedules.setNeedConfirm, { object, vars: { idCode: object.idCode, needConfirm: true } })
  await call('李晓明', moving.copyEvents, { target, copyList: [memo] })
  const [copy] = (await call('李晓明', moving.getProjectTree, { object: target })).children!
  expect(await rulesOf(copy!)).toMatchObject(weekly)
  const date = await call('李晓明', schedules.getScheduleContent, { object: await dateOf(copy!) })
  expect(date).toMatchObject({ needConfirm: true, accepted: true })
})
