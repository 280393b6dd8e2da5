import { createHash } from 'node:crypto'
import { GroupSovf } from '@/model/constants'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { querySubEventList, type ItemList, type ListItem } from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { isClass } from '@/model/objects'
import * as codes from '@/model/subEvents'
import { answer, type Call } from '../../answers'
import { eventAction, menu } from '../../menus'
import { breaks } from '../../turns'
import { eventFor, eventRow, Role, roleIn, SEES_LINK } from '../events/access'
import { addableKind } from '../events/adding'
import { itemsInParts } from '../events/itemRecords'
import { linkDetail } from '../events/links'
import type { ContentRow } from '../events/tables'
import { defaultTemplateOf } from '../templates/subEventTemplates'
import { takesTasks, taskListOf } from './checkList'

addableKind(
  ContentClass.SubEventList,
  {
    title: '任务列表',
    icon: 'ea0b',
    viewPath: 'apps/durationevent/cards/CtlSubEventListContent',
    snapshotPath: 'apps/durationevent/cards/CtlSubEventListContent_snapshot',
  },
  { order: 10 },
)

menu({ group: GroupSovf.option_filter, tag: ContentClass.SubEventList }, () => [
  { functionCode: codes.UNFINISHED_FILTER, name: '只显示未完成' },
  { functionCode: codes.ONLY_SELF_FILTER, name: '只显示我的' },
])

/** Which contents each task has, by kind and title only: its row shows a mark for them. */
function marksOf(call: Call, items: ListItem[]) {
  const { db, server, user } = call
  const open = items
    .flatMap(({ event }) => eventRow(server, event?.idCode) ?? [])
    .filter(event => roleIn(call, event) > Role.none)
  const rows = db.all<Pick<ContentRow, 'idCode' | 'event' | 'kind' | 'title'>>(
    `SELECT idCode, event, kind, title FROM contentLinks
     WHERE event IN (SELECT value FROM json_each(?1)) AND ${SEES_LINK} ORDER BY position`,
    JSON.stringify(open.map(({ idCode }) => idCode)),
    user.idCode,
  )
  const marks = new Map<string, ContentLink[]>()
  for (const { event, kind, ...link } of rows)
    marks.set(event, [...(marks.get(event) ?? []), { ...link, contentClassCode: kind }])
  return marks
}

async function listOf(call: Call, object: { idCode?: string }): Promise<codes.SubEventList> {
  const { items, ...list } = await itemsInParts(call, object)
  const marks = marksOf(call, items)
  for (const { event } of items) if (event) event.contentLinks = marks.get(event.idCode) ?? []
  return { ...list, ...defaultTemplateOf(call, object), items }
}

async function digestOf({ items, ...list }: ItemList) {
  const [hash, pause] = [createHash('sha1').update(JSON.stringify(list)), breaks()]
  for (const item of items) {
    hash.update(JSON.stringify(item))
    await pause()
  }
  return hash.digest('base64')
}

answer(querySubEventList, async call => {
  const list = await listOf(call, call.vars)
  const digest = await digestOf(list)
  return [digest === call.vars.known ? { idCode: list.idCode, items: [], isKnown: true } : { ...list, digest }]
})

const adding = eventAction('newSubEventItem', '任务', 'e6e4', 4, { clientOptions: { noChange: true } })
menu({ group: 'cmd.action', tag: EventClass.Event }, call => (takesTasks(call) ? [adding] : []))
answer(codes.getOrInsertSubEventList, call => {
  const { row } = eventFor(call, call.object, Role.member)
  return linkDetail(call, taskListOf(call, row))
})

/** A task is for whoever carries it out, else for everybody who takes part. */
const MINE = `SELECT event FROM eventMembers AS mine WHERE user = ?1 AND event IN (SELECT value FROM json_each(?2))
  AND (executor = 1 OR NOT EXISTS (SELECT 1 FROM eventMembers WHERE event = mine.event AND executor = 1))`

answer(codes.getSubEventList, async call => {
  const { unfinished, onlySelf } = call.body as Partial<codes.SubEventListCall>
  const list = await listOf(call, call.object)
  const events = JSON.stringify(list.items.map(({ event }) => event?.idCode))
  const mine = new Set(call.db.all<{ event: string }>(MINE, call.user.idCode, events).map(({ event }) => event))
  const fits = ({ event }: ListItem) =>
    (!unfinished || !isClass(event, EventClass.Finished)) && (!onlySelf || mine.has(event?.idCode ?? ''))
  return { ...list, items: list.items.filter(fits) }
})
