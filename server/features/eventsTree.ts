import { ContentClass } from '../../src/model/eventClasses'
import * as codes from '../../src/model/eventCodes'
import type { ContentLink, DEvent } from '../../src/model/events'
import { getNavTreeByEvent, getNavTreeByProject, type NavTreeNode } from '../../src/model/moving'
import { answer, type Call } from '../answers'
import { eventFor, IS_WORK, SEES_LINK } from './eventsAccess'
import { eventReader } from './eventsDepths'
import { itemsOf } from './eventsItemRecords'
import { VISIBLE } from './eventsLists'
import { isReference, type ContentRow, type EventRow } from './eventsTables'

const LISTS = `SELECT * FROM contentLinks WHERE event = ?1 AND kind = '${ContentClass.SubEventList}' AND ${SEES_LINK}
  ORDER BY position`
const COUNT = `SELECT count(*) AS count FROM listItems WHERE event IS NOT NULL AND newEditing = 0
  AND list IN (SELECT content FROM contentLinks WHERE event = ?1 AND kind = '${ContentClass.SubEventList}' AND ${SEES_LINK})`

const listsOf = ({ db, user }: Call, { idCode }: Pick<EventRow, 'idCode'>) =>
  db.all<ContentRow>(LISTS, idCode, user.idCode)
const countBelow = ({ db, user }: Call, { idCode }: Pick<EventRow, 'idCode'>) =>
  db.get<{ count: number }>(COUNT, idCode, user.idCode)!.count

/** The events in a task list. What stands below them is only counted. */
const eventsOf = (call: Call, { content }: ContentRow): (DEvent & NavTreeNode)[] =>
  itemsOf(call, { idCode: content }).items.flatMap(({ classCodes = [], event, newEditing }) => {
    if (!event || newEditing) return []
    return { ...event, isRefer: isReference({ kind: classCodes.at(-1)! }), contentLinksCount: countBelow(call, event) }
  })

/** An event with its task lists and what stands in them: the first levels of the structure map. */
answer(getNavTreeByProject, call => navTree(call))
answer(getNavTreeByEvent, call => navTree(call))
function navTree(call: Call<{ event: { idCode: string } }>): NavTreeNode[] {
  const { row } = eventFor(call, call.vars.event)
  const children = listsOf(call, row).map(list => ({
    idCode: list.idCode,
    classCodes: [ContentClass.Link],
    title: list.title,
    children: eventsOf(call, list),
  }))
  return [{ ...eventReader(call).cards([row]).get(row.idCode)!, children }]
}

/** An event with its next level, as the structure map asks for it further down: each event as if it had its own card. */
function node(call: Call, row: EventRow) {
  const contentLinks = listsOf(call, row)
    .flatMap(list => eventsOf(call, list))
    .map(({ isRefer, ...event }): ContentLink => ({
      idCode: event.idCode,
      classCodes: [ContentClass.Link],
      contentClassCode: ContentClass.SubEvent,
      content: { idCode: event.idCode, event, isRefer },
    }))
  return { ...eventReader(call).cards([row]).get(row.idCode)!, contentLinks, contentLinksCount: contentLinks.length }
}

answer(codes.queryEventForTree, call => [node(call, eventFor(call, call.vars).row)])

answer(codes.queryEventsForTree, call =>
  call.db
    .all<EventRow>(
      `SELECT * FROM events WHERE parent IS NULL AND finished = 0 AND ${VISIBLE} AND ${IS_WORK} ORDER BY changedAt DESC LIMIT 100`,
      call.user.idCode,
    )
    .map(row => node(call, row)),
)
