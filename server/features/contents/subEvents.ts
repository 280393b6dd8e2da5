import type { ActionRecord } from '@/model/actions'
import { FunctionType, GroupSovf, Operation } from '@/model/constants'
import { ContentClass, EventClass } from '@/model/eventClasses'
import type { ContentLink } from '@/model/events'
import { querySubEventContent, type SubEventContent } from '@/model/moving'
import { addSubEvent, itemToSubEvent, TASK_CONTENTS } from '@/model/subEvents'
import { answer, refuse, type Call } from '../../answers'
import { menu } from '../../menus'
import { eventRow } from '../events/access'
import { heirOf } from '../events/heirs'
import { itemFor } from '../events/itemRecords'
import { contentForm, contentKind, usualTitle } from '../events/kinds'
import { eventToFill, linkDetail } from '../events/links'
import { isReference, type ContentRow, type ItemRow } from '../events/tables'
import { holdBack } from '../events/unsaved'
import { addContent, addEvent, touch } from '../events/write'
import { makeFilled } from '../templates/subEventTemplates'
import { takesTasks } from './checkList'

contentKind(
  ContentClass.SubEvent,
  {
    title: '子项',
    icon: 'ea0b',
    viewPath: 'apps/durationevent/cards/CtlSubEventContent',
    hidesTitle: true,
  },
  5,
)
contentForm(ContentClass.SubEvent, (stored, { event, subEvent }, { server }) => ({
  ...stored,
  isRefer: eventRow(server, subEvent)?.parent !== event,
}))

/** Empty for whom the event isn't, when it lives elsewhere. */
export const subEventIn = (call: Call, content: { idCode: string }) =>
  ((linkDetail(call, content) as ContentLink | undefined)?.content ?? {}) as SubEventContent
answer(querySubEventContent, call => [subEventIn(call, call.vars)])

const adding: ActionRecord = {
  functionCode: addSubEvent,
  functionType: FunctionType.Bff,
  name: usualTitle(ContentClass.SubEvent),
  icon: 'e6c7',
  order: 5,
  operation: Operation.REFRESH,
  clientOptions: { refreshParams: { autoFocus: true, autoEditing: true } },
}
menu({ group: 'cmd.content', tag: EventClass.Event }, call => (takesTasks(call) ? [adding] : []))

answer(addSubEvent, call => {
  const { server, user } = call
  const { row } = eventToFill(call, call.object, ContentClass.SubEvent)
  return makeFilled(call, row, fillIt => {
    const { idCode: event, tenant } = row
    const creator = user.idCode
    const begun = addEvent(server, { purpose: EventClass.Task, parent: row, creator, tenant })
    const subEvent = begun.idCode
    touch(server, row, creator)
    const made = addContent(server, { event, kind: ContentClass.SubEvent, creator, subEvent })
    fillIt(subEvent)
    if (!eventRow(server, subEvent)?.title) holdBack(server, begun)
    return linkDetail(call, made)
  })
})

/** A reference to what lives in the same event. As a card it would be a second place for that. */
export const staysWhereItIs = ({ server }: Pick<Call, 'server'>, line: ItemRow, { event }: ContentRow) =>
  isReference(line) && eventRow(server, line.event)?.parent === event

/** The event of a line stands in the list's event as a card of its own. */
export function lineToCard(
  { server, db }: Call,
  line: ItemRow & { event: string },
  list: ContentRow,
  position?: number,
) {
  const card = { event: list.event, kind: ContentClass.SubEvent, subEvent: line.event, position }
  addContent(server, { ...card, ...heirOf(list, line.creator) })
  db.run('DELETE FROM listItems WHERE idCode = ?', line.idCode)
}
answer(itemToSubEvent, call => {
  const { item, link, row } = itemFor(call, call.vars.object)
  const { event } = item
  if (!event) return
  if (staysWhereItIs(call, item, link)) refuse('此任务已在事项中')
  call.db.transaction(() => {
    lineToCard(call, { ...item, event }, link)
    touch(call.server, row, call.user.idCode)
  })
})

/** What can be set for a task without leaving its list. */
menu({ group: GroupSovf.option_sub, tag: EventClass.Event }, () => [
  { functionCode: TASK_CONTENTS, clientOptions: { contentClassCodes: [ContentClass.Schedule, ContentClass.Fee] } },
])
