import { ContentClass } from '@/model/eventClasses'
import { getProjectTree, getProjectTreeForMove, type TreeEvent } from '@/model/moving'
import { answer, type Call } from '../../../answers'
import { eventFor, Role, roleIn, SEES_LINK } from '../access'
import { classCodesOf } from '../records'
import type { ContentRow, EventRow } from '../tables'

const LISTS = `SELECT * FROM contentLinks WHERE event = ?1 AND kind = '${ContentClass.SubEventList}' AND ${SEES_LINK}
  ORDER BY position`
/** What a list only refers to has its place elsewhere in the tree, or in another one. */
const CHILDREN = `SELECT events.*, (SELECT name FROM users WHERE idCode = events.creator) AS creatorName
  FROM listItems JOIN events ON events.idCode = event
  WHERE list = ? AND parent = ? AND newEditing = 0 AND kind NOT LIKE '%Refer' ORDER BY position, listItems.rowid`

/** An event with its task lists, the events in them, their lists and so on, as far as the user may look. */
function treeOf(call: Call, event: EventRow & { creatorName?: string }, forWriting: boolean): TreeEvent {
  const { db, user } = call
  const isOpen = roleIn(call, event) >= (forWriting ? Role.member : Role.reader)
  const lists = isOpen
    ? db.all<ContentRow>(LISTS, event.idCode, user.idCode).filter(({ locked }) => !forWriting || !locked)
    : []
  return {
    idCode: event.idCode,
    classCodes: classCodesOf(event),
    title: event.title,
    creator: { idCode: event.creator, name: event.creatorName },
    subItemLists: lists.map(({ content, title }) => ({ idCode: content, title })),
    children: lists.flatMap(({ content }) =>
      db
        .all<EventRow & { creatorName: string }>(CHILDREN, content, event.idCode)
        .map(child => ({ ...treeOf(call, child, forWriting), source: { idCode: content } })),
    ),
  }
}

answer(getProjectTree, call => treeOf(call, eventFor(call, call.object).row, false))
answer(getProjectTreeForMove, call => treeOf(call, eventFor(call, call.object).row, true))
