import { isSame } from '@/model/based'
import * as codes from '@/model/checkList'
import { GroupSovf } from '@/model/constants'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { answer, type Call } from '../../answers'
import { menu, type MenuCall } from '../../menus'
import { eventRow, moreOf } from '../events/access'
import { addableKind } from '../events/adding'
import { heirOf, talkGoesOn } from '../events/heirs'
import { itemFor } from '../events/itemRecords'
import { contentForm } from '../events/kinds'
import { isAgreed, refuseAgreed } from '../events/locks'
import type { ContentRow, EventMore, EventRow, ItemRow } from '../events/tables'
import { peopleOf, seenByAll, type Seen } from '../events/visibility'
import { addContent, addEvent, addEventItems, touch } from '../events/write'

addableKind(
  ContentClass.CheckList,
  { title: '检查清单', icon: 'ea03', viewPath: 'apps/checkList/cards/CrdCheckListContent' },
  { order: 30 },
)

/** A line that refers to a task is ticked when the task is finished. */
const LINES = `SELECT coalesce(events.finished, listItems.finished) AS state FROM listItems
  LEFT JOIN events ON events.idCode = listItems.event WHERE list = ? AND newEditing = 0`
contentForm(ContentClass.CheckList, (stored, { content }, { server }) => ({
  ...stored,
  remark: codes.progressOf({ items: server.db.all<{ state: number }>(LINES, content) }),
}))

menu({ group: GroupSovf.option_filter, tag: ContentClass.CheckList }, () => [
  { functionCode: codes.UNFINISHED_FILTER, name: '只显示未完成' },
])

const isForTheSame = (one: Seen, other: Seen) => isSame(peopleOf(one)?.sort(), peopleOf(other)?.sort())

/** Whether tasks may be added to an event at all. */
export function takesTasks({ server, object }: Pick<MenuCall, 'server' | 'object'>) {
  const row = eventRow(server, object.idCode)
  return !!row && !moreOf(row).templateSettings?.noCreateSubevent && !isAgreed(server, row, ContentClass.SubEventList)
}

/** Where further tasks of an event go: the last open list that everybody sees, or those who saw what they come from. */
export function taskListOf(
  { server, user }: Pick<Call, 'server' | 'user'>,
  event: EventRow,
  from = seenByAll(user.idCode),
) {
  const kind = ContentClass.SubEventList
  refuseAgreed(server, event, kind)
  const made = heirOf(from, user.idCode)
  const lists = server.db.all<ContentRow>(
    'SELECT * FROM contentLinks WHERE event = ? AND kind = ? AND locked = 0 ORDER BY position DESC',
    event.idCode,
    kind,
  )
  return lists.find(list => isForTheSame(list, made)) ?? addContent(server, { event: event.idCode, kind, ...made })
}

export function taskFrom({ server, user }: Call, item: ItemRow, parent: EventRow) {
  const { attachments, links } = JSON.parse(item.data) as EventMore
  return addEvent(server, {
    purpose: EventClass.Task,
    title: item.title,
    parent,
    creator: user.idCode,
    tenant: parent.tenant,
    finished: !!item.finished,
    more: { attachments, links },
  })
}

/** From then on the lines refer to their tasks, which stand among the others of the event. */
export function becomeTasks(
  { server, user }: Call,
  made: { item: ItemRow; task: EventRow }[],
  parent: EventRow,
  list: ContentRow,
) {
  const { db } = server
  addEventItems(
    server,
    taskListOf({ server, user }, parent, list).content,
    ContentClass.SubEventItem,
    made.map(({ task }) => task.idCode),
  )
  const pairs = JSON.stringify(made.map(({ item, task }) => [item.idCode, task.idCode]))
  db.run(
    `UPDATE listItems SET kind = ?, event = value ->> 1, newEditing = 0, data = '{}'
     FROM json_each(?) WHERE idCode = value ->> 0`,
    ContentClass.CheckItemRefer,
    pairs,
  )
  talkGoesOn(
    server,
    made.map(({ item, task }) => [item.idCode, task.titleContent]),
    list,
  )
  touch(server, parent, user.idCode)
}

answer(codes.checkItemToSubEvent, call => {
  const { item, link, row } = itemFor(call, call.object)
  // asked for twice, it is one task
  if (!item.event) call.db.transaction(() => becomeTasks(call, [{ item, task: taskFrom(call, item, row) }], row, link))
})
