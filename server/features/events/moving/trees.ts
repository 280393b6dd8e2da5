import { ContentClass } from '@/model/eventClasses'
import {
  getEventTree,
  getProjectTree,
  getProjectTreeForMove,
  getProjectTreeForShow,
  type TreeEvent,
} from '@/model/moving'
import { answer, type Call } from '../../../answers'
import { breaks } from '../../../turns'
import { eventFor, eventRow, Role, roleIn, SEES_LINK } from '../access'
import { byEvent } from '../eventReader'
import { isAgreed } from '../locks'
import { classCodesOf, type StatedRow } from '../records'
import type { ContentRow, EventRow } from '../tables'

/** Those of a whole project at once, since most of its tasks have none. */
const LISTS = `SELECT contentLinks.* FROM events JOIN contentLinks ON event = events.idCode
  WHERE (events.idCode = ?1 OR events.root = ?1) AND kind = '${ContentClass.SubEventList}' AND ${SEES_LINK}
  ORDER BY position`
/** What a list only refers to has its place elsewhere in the tree, or in another one. */
const CHILDREN = `SELECT events.idCode, purpose, events.title, events.finished, public, startTime, endTime, more,
    repeatRule, stoppedRule, events.createTime, changedAt, events.creator, (SELECT name FROM users WHERE idCode = events.creator) AS creatorName
  FROM listItems JOIN events ON events.idCode = event
  WHERE list = ? AND parent = ? AND newEditing = 0 AND kind NOT LIKE '%Refer' ORDER BY position, listItems.rowid`

type TreeRow = StatedRow & Pick<EventRow, 'title' | 'creator'> & { creatorName?: string }

function eventsAbove({ server }: Call, idCode: string) {
  const above = new Set<string>()
  for (let row = eventRow(server, idCode); row?.parent; row = eventRow(server, row.parent)) above.add(row.parent)
  return above
}

/**
 * An event with its task lists, the events in them, their lists and so on, as far as the user may look. With
 * `opened`, only these hold their events, beside the top.
 */
function readTree(call: Call, top: EventRow, forWriting: boolean, opened?: Set<string>): Promise<TreeEvent> {
  const pause = breaks()
  const { db, user } = call
  const all = byEvent(db.all<ContentRow>(LISTS, top.root ?? top.idCode, user.idCode))
  function listsOf({ idCode }: TreeRow) {
    const [lists, event] = [all.get(idCode), eventRow(call.server, idCode)]
    if (!lists || !event || roleIn(call, event) < (forWriting ? Role.member : Role.reader)) return []
    if (forWriting && isAgreed(call.server, event, ContentClass.SubEventList)) return []
    return lists.filter(({ locked }) => !forWriting || !locked)
  }
  async function branch(event: TreeRow): Promise<TreeEvent> {
    const lists = listsOf(event)
    const isOpen = !opened || event === top || opened.has(event.idCode)
    const children: TreeEvent[] = []
    for (const { content } of isOpen ? lists : []) {
      await pause()
      for (const child of db.all<TreeRow>(CHILDREN, content, event.idCode))
        children.push({ ...(await branch(child)), source: { idCode: content } })
    }
    return {
      idCode: event.idCode,
      classCodes: classCodesOf(event, undefined, call.session.ahead),
      title: event.title,
      creator: { idCode: event.creator, name: event.creatorName },
      subItemLists: lists.map(({ content, title }) => ({ idCode: content, title })),
      ...((isOpen || !lists.length) && { children }),
    }
  }
  return branch(top)
}

const trees =
  (forWriting: boolean) =>
  (call: Call<{ downTo?: string }>): Promise<TreeEvent> => {
    const { downTo } = call.vars
    return readTree(call, eventFor(call, call.object).row, forWriting, downTo ? eventsAbove(call, downTo) : undefined)
  }
for (const code of [getProjectTree, getProjectTreeForShow, getEventTree]) answer(code, trees(false))
answer(getProjectTreeForMove, trees(true))
