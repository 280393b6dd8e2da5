import { ContentClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import type { ContentLink, DEvent } from '@/model/events'
import { getNavTreeByEvent, getNavTreeByProject, type NavTreeNode } from '@/model/moving'
import { answer, type Call } from '../../answers'
import { eventFor, IS_WORK, SEES_LINK } from './access'
import { eventReader } from './eventReader'
import { itemsInParts } from './itemRecords'
import { VISIBLE } from './lists'
import { isReference, type ContentRow, type EventRow } from './tables'
import { subEventIn } from '../contents/subEvents'

const holders = `event = ?1 AND ${SEES_LINK} AND kind`
const HOLDERS = `SELECT * FROM contentLinks
  WHERE ${holders} IN ('${ContentClass.SubEventList}', '${ContentClass.SubEvent}') ORDER BY position`
const COUNT = `SELECT (SELECT count(*) FROM contentLinks WHERE ${holders} = '${ContentClass.SubEvent}')
  + (SELECT count(*) FROM listItems WHERE event IS NOT NULL AND newEditing = 0
     AND list IN (SELECT content FROM contentLinks WHERE ${holders} = '${ContentClass.SubEventList}')) AS count`

/** The contents of an event in which further events stand. */
const holdersIn = ({ db, user }: Call, { idCode }: Pick<EventRow, 'idCode'>) =>
  db.all<ContentRow>(HOLDERS, idCode, user.idCode)

/** What stands below an event is only counted. */
function toNode(call: Call, event: DEvent, isRefer: boolean): DEvent & NavTreeNode {
  const { count } = call.db.get<{ count: number }>(COUNT, event.idCode, call.user.idCode)!
  return { ...event, isRefer, contentLinksCount: count }
}

async function eventsOf(call: Call, { kind, content }: ContentRow) {
  if (kind === ContentClass.SubEvent) {
    const { event, isRefer } = subEventIn(call, { idCode: content })
    return event ? [toNode(call, event, !!isRefer)] : []
  }
  const { items } = await itemsInParts(call, { idCode: content })
  return items.flatMap(({ classCodes = [], event, newEditing }) =>
    event && !newEditing ? toNode(call, event, isReference({ kind: classCodes.at(-1)! })) : [],
  )
}

/** An event with its task lists and what stands in them: the first levels of the structure map. */
answer(getNavTreeByProject, call => navTree(call))
answer(getNavTreeByEvent, call => navTree(call))
async function navTree(call: Call<{ event: { idCode: string } }>): Promise<NavTreeNode[]> {
  const { row } = eventFor(call, call.vars.event)
  const children: NavTreeNode[] = []
  for (const holder of holdersIn(call, row)) {
    const events = await eventsOf(call, holder)
    const { idCode, kind, title } = holder
    if (kind === ContentClass.SubEvent) children.push(...events)
    else children.push({ idCode, classCodes: [ContentClass.Link], title, children: events })
  }
  return [{ ...eventReader(call).cards([row]).get(row.idCode)!, children }]
}

/** An event with its next level, as the structure map asks for it further down: each event as if it had its own card. */
async function node(call: Call, row: EventRow) {
  const contentLinks: ContentLink[] = []
  for (const holder of holdersIn(call, row))
    for (const { isRefer, ...event } of await eventsOf(call, holder))
      contentLinks.push({
        idCode: event.idCode,
        classCodes: [ContentClass.Link],
        contentClassCode: ContentClass.SubEvent,
        content: { idCode: event.idCode, event, isRefer },
      })
  return { ...eventReader(call).cards([row]).get(row.idCode)!, contentLinks, contentLinksCount: contentLinks.length }
}

answer(codes.queryEventForTree, async call => [await node(call, eventFor(call, call.vars).row)])

answer(codes.queryEventsForTree, call =>
  Promise.all(
    call.db
      .all<EventRow>(
        `SELECT * FROM events WHERE +parent IS NULL AND finished = 0 AND ${VISIBLE} AND ${IS_WORK} ORDER BY changedAt DESC LIMIT 100`,
        call.user.idCode,
      )
      .map(row => node(call, row)),
  ),
)
