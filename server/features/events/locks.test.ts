import { expect, test } from 'vitest'
import { bff } from '@/model/codes'
import { addComment } from '@/model/comments'
import { lockEvent, unlockEvent } from '@/model/contracts'
import { ContentClass, EventClass, Visibility } from '@/model/eventClasses'
import * as events from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { setFee } from '@/model/fees'
import { prepareEntry, saveEntry } from '@/model/finance'
import { FormClass } from '@/model/forms'
import { moveEvent } from '@/model/moving'
import { getBeingId } from '@/model/objects'
import { ScheduleClass } from '@/model/schedules'
import type { AnyCode } from '../../answers'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { callAll, naming } from '../../testCalls'
import { startTeam, type Name } from '../../testTeam'
import { eventRow } from './access'
import type { ContentRow, EventRow } from './tables'
import { addContent, addEvent, addItem, setMember, type NewContent } from './write'

const team = startTeam()
const { call } = team

const add = (event: EventRow, kind: string, more: Partial<NewContent> = {}) =>
  addContent(team.server, { event: event.idCode, creator: event.creator, kind, ...more })
function addTask(list: ContentRow, title: string, kind: string = ContentClass.SubEventItem) {
  const { server } = team
  const parent = eventRow(server, list.event)!
  const { creator, content } = list
  const task = addEvent(server, { purpose: EventClass.Task, title, parent, creator, tenant: parent.tenant })
  const { idCode: line } = addItem(server, { list: content, kind, creator, event: task.idCode })
  return { ...task, line }
}
const fee = { total: 100, unit: '元', precision: 2 }

const TREE = '(SELECT value FROM json_each(?))'
/** What an event and its tasks say, and whatever of these kinds stands in them. */
function saidIn(tree: string, kinds?: string[]) {
  const isFixed = kinds ? `kind IN ('${kinds.join("', '")}')` : 'true'
  const rows = team.server.db.all<{ id: string; said: string }>(
    `SELECT idCode AS id, json_array(title, startTime, endTime, parent, more ->> '$.text', more ->> '$.links') AS said
       FROM events WHERE idCode IN ${TREE}
     UNION ALL SELECT idCode, json_array(event, title, data, isPrivate) FROM contentLinks
       WHERE event IN ${TREE} AND ${isFixed}
     UNION ALL SELECT idCode, json_array(list, title, finished, data) FROM listItems
       WHERE list IN (SELECT content FROM contentLinks WHERE event IN ${TREE} AND ${isFixed})`,
    ...[tree, tree, tree],
  )
  return new Map(rows.map(({ id, said }) => [id, said]))
}

/**
 * By which calls somebody changes an event and its tasks: each one there is, with everything that stands in them, with where
 * it could go and with what could come to it.
 */
async function changing(name: Name, { idCode, creator }: EventRow, kinds?: string[]) {
  const { db } = team.server
  const ids = (sql: string) => db.all<{ id: string }>(sql, tree).map(({ id }) => id)
  const all = db.all<EventRow>('SELECT idCode FROM events WHERE ?1 IN (idCode, root)', idCode)
  const tree = JSON.stringify(all.map(event => event.idCode))
  const held = [
    ...all.flatMap(event => [event.idCode, `${ScheduleClass.Schedule}@${getBeingId(event.idCode)}`]),
    ...ids(`SELECT titleContent AS id FROM events WHERE idCode IN ${TREE}`),
    ...ids(`SELECT idCode AS id FROM contentLinks WHERE event IN ${TREE}`),
    ...ids(`SELECT content AS id FROM contentLinks WHERE event IN ${TREE}`),
    ...ids(
      `SELECT idCode AS id FROM listItems WHERE list IN (SELECT content FROM contentLinks WHERE event IN ${TREE})`,
    ),
  ]
  const own = eventRow(team.server, (await call(name, events.newEvent, { vars: {} })).idCode)!
  const list = add(own, ContentClass.SubEventList, { creator })
  const others = [list, add(own, ContentClass.Fee), addTask(list, '另一项')]
  const takes = (id: string) => [EventClass.Event, ContentClass.SubEventList].some(kind => id.startsWith(`${kind}@`))
  const bodies = [
    ...held.flatMap(id => [naming(id), naming(id, { idCode: list.content })]),
    ...held.filter(takes).flatMap(idCode => others.map(other => naming(other.idCode, { idCode }))),
  ]
  const [before, codes] = [saidIn(tree, kinds), new Set<string>()]
  await callAll(team, name, bodies, code => {
    const now = saidIn(tree, kinds)
    if (now.size > before.size || [...before].some(([id, said]) => now.get(id) !== said)) codes.add(code)
  })
  return [...codes].sort()
}

test('between two approvers an application is what the first has agreed on, with all that stands in it', async () => {
  const application = eventRow(team.server, demoId(EventClass.Event, '采购申请'))!
  const form = team.server.db.get<{ idCode: string }>('SELECT idCode FROM forms')!.idCode
  add(application, FormClass.Content, { data: { form } })
  const task = addTask(add(application, ContentClass.SubEventList), '射灯')
  for (const event of [application, task]) {
    add(event, ContentClass.Fee, { data: fee })
    add(event, ContentClass.Result)
  }
  // as a whole it may go on to another place, or go
  expect(await changing('王雨桐', application)).toEqual([events.deleteEvent, moveEvent].sort())
})

/** A project that 赵一帆 is to sign, with tasks in a list, on a card and in a list that he can't see. */
async function lockedProject() {
  const project = eventRow(team.server, (await call('李晓明', events.newEvent, { vars: {} })).idCode)!
  setMember(team.server, project.idCode, personId('赵一帆'))
  const tasks = add(project, ContentClass.SubEventList)
  const [task, card] = [addTask(tasks, '招牌'), addTask(tasks, '外墙')]
  add(project, ContentClass.SubEvent, { subEvent: card.idCode })
  team.server.db.run('DELETE FROM listItems WHERE idCode = ?', card.line)
  for (const event of [project, task]) {
    addTask(add(event, ContentClass.RequirementList), '不停业', ContentClass.RequirementItem)
    add(event, ContentClass.TimeSection)
  }
  add(card, ContentClass.Schedule)
  const price = add(task, ContentClass.Fee, { data: fee })
  const own = addTask(add(project, ContentClass.SubEventList, { isPrivate: Visibility.Private }), '谈价')
  team.server.db.run(`UPDATE events SET repeatRule = '{"unit":1}' WHERE idCode = ?`, card.idCode)
  await call('李晓明', lockEvent, { object: project, vars: { text: '', userList: [{ idCode: personId('赵一帆') }] } })
  return { project, tasks, task, price, own }
}

test('what was agreed on with an event stays as it is while that is locked, also in its tasks', async () => {
  const { project, own } = await lockedProject()
  team.server.db.run('DELETE FROM events WHERE idCode = ?', own.idCode)
  const kinds = [ContentClass.Schedule, ContentClass.TimeSection, ContentClass.Fee, ContentClass.RequirementList]
  expect(await changing('李晓明', project, kinds)).toEqual([events.deleteEvent, moveEvent].sort())
})

test('work goes on in a locked event', async () => {
  const { project, tasks, task, price, own } = await lockedProject()
  const write = <C extends AnyCode>(code: C, object: object, vars = {}) => call('李晓明', code, { object, vars })
  const addable = (kind: string) => write(bff<void, ContentLink>(`kelbo.base.settings.bff.content.add${kind}`), project)
  const named = { title: '新的', index: null }
  const line = await write(events.addCheckItem, (await addable('CheckList')).content!, named)
  const expense = await write(prepareEntry, {}, { object: (await addable('FinanceContent')).content })
  const added = (await write(events.addSubEventItem, { idCode: tasks.content }, named)).event!
  const open: [what: string, code: AnyCode, object: object, vars?: object][] = [
    ['a task is done', events.finishEvent, task],
    ['a line is ticked', events.setCheckItem, line, { state: 1 }],
    ['a list gets another name', events.setLinkTitle, tasks, { title: '安排' }],
    [
      'money is spent',
      saveEntry,
      {},
      { object: expense, value: 30, isPay: true, createTime: new Date().toISOString() },
    ],
    ['somebody hands in a result', events.addResult, task, { title: '照片' }],
    ['people talk about it', addComment, {}, { object: { target: { idCode: task.titleContent } } }],
    ['what was added since changes', events.setEventTitle, { ...added, title: '别的' }],
    ['and goes', events.deleteEvent, added],
    ['nobody has agreed on what only its maker sees', events.deleteEvent, own],
  ]
  for (const [what, code, object, vars] of open) await expect(write(code, object, vars), what).resolves.not.toThrow()

  const setPrice = () => write(setFee, {}, { ...fee, idCode: price.content, total: 999 })
  await expect(setPrice()).rejects.toThrow('所在事项已锁定')
  await write(unlockEvent, project)
  await setPrice()
})
