import * as codes from '../../src/model/eventCodes'
import type { DEvent } from '../../src/model/events'
import { answer, refuse, type Call } from '../answers'
import { eventFor, eventRow, moreOf, Role } from './eventsAccess'
import { eventReader } from './eventsDepths'
import type { EventMore } from './eventsTables'
import { saveMore, touch } from './eventsWrite'

type Caller = Pick<Call, 'server' | 'user'>
type Named = { idCode?: string }

const MAX_TITLE = 500

const selfOf = (caller: Caller, idCode: string): DEvent => eventReader(caller).self(eventRow(caller.server, idCode)!)

/** Any first write to the event of a new line shows the line to the others. */
const settle = ({ server }: Caller, event: string) =>
  server.db.run('UPDATE listItems SET newEditing = 0 WHERE event = ? AND newEditing = 1', event)

/** For menus and cards alike: finishes or reopens an event, if the caller may. */
export function setFinished(caller: Caller, object: Named, finished: boolean): DEvent {
  const { row } = eventFor(caller, object, Role.executor)
  if (moreOf(row).templateSettings?.noManualFinish) refuse('此事项不能手动完成')
  caller.server.db.transaction(() => {
    caller.server.db.run('UPDATE events SET finished = ? WHERE idCode = ?', finished, row.idCode)
    touch(caller.server, row, caller.user.idCode)
  })
  return selfOf(caller, row.idCode)
}

export function setTitle(caller: Caller, object: Named, title: unknown) {
  const { row } = eventFor(caller, object, Role.executor)
  if (moreOf(row).templateSettings?.noSetTitle) refuse('此事项不能修改标题')
  const text = String(title ?? '')
  if (text.length > MAX_TITLE) refuse(`标题不能超过${MAX_TITLE}字`)
  caller.server.db.transaction(() => {
    caller.server.db.run('UPDATE events SET title = ? WHERE idCode = ?', text, row.idCode)
    settle(caller, row.idCode)
    touch(caller.server, row, caller.user.idCode)
  })
}

answer(codes.finishEvent, call => setFinished(call, call.object, true))
answer(codes.unfinishEvent, call => setFinished(call, call.object, false))
answer(codes.setEventTitle, call => setTitle(call, call.object, call.object.title))

export type Written = Pick<EventMore, 'text' | 'attachments' | 'links'>

/** What a caller may write into a text with files; everything else in his record is left out. */
export const written = ({ text, attachments, links }: Written): Written => ({
  ...(text !== undefined && { text: String(text) }),
  ...(Array.isArray(attachments) && { attachments }),
  ...(Array.isArray(links) && { links }),
})

export function writeEvent(caller: Caller, object: Named, fields: Written, title?: string) {
  const { server, user } = caller
  const { row } = eventFor(caller, object, Role.executor)
  server.db.transaction(() => {
    if (title !== undefined && title !== row.title) setTitle(caller, row, title)
    saveMore(server, row.idCode, { ...moreOf(row), ...written(fields) })
    settle(caller, row.idCode)
    touch(server, row, user.idCode)
  })
  return selfOf(caller, row.idCode)
}

answer(codes.saveEventContent, call => writeEvent(call, call.object, call.vars.content ?? {}, call.vars.title))
