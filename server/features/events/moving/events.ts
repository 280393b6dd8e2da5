import { ContentClass, EventClass } from '@/model/eventClasses'
import * as codes from '@/model/moving'
import { answer, refuse, Refusal, type Call } from '../../../answers'
import { taskListOf } from '../../contents/checkList'
import { eventFor, eventRow, Role } from '../access'
import { copyingBy, eventCopy, refuseCopies } from '../copying'
import { eventReader } from '../depths'
import { openLinkFor } from '../links'
import { growing } from '../growing'
import { eachOnce, orRefused, orRefusedLater } from './moving'
import { holds, moveEvent, moveEvents, purposeBelow } from '../places'
import type { ContentRow, EventRow, ItemRow } from '../tables'
import { addEventItems, addItem, touch } from '../write'

type Named = { idCode?: string }

/** They stand for themselves, wherever somebody would like to have them. */
const fixed: string[] = [EventClass.Draft, EventClass.Template, EventClass.Snapshot, EventClass.KnowledgePost]
export const isFixed = ({ purpose }: EventRow) => fixed.includes(purpose)
const refuseFixed = (row: EventRow) => isFixed(row) && refuse('此事项不能放入其他事项')

function openTaskList(call: Call, list?: Named) {
  const found = openLinkFor(call, list)
  if (found.link.kind !== ContentClass.SubEventList) refuse('请选择任务列表')
  return found
}

/** Out of the list in which it lives, where a reference may stay. */
function leaveHome(call: Call, event: EventRow, keepRefer: boolean) {
  const { db } = call
  const lines = db.all<ItemRow>(`SELECT * FROM listItems WHERE event = ? AND kind NOT LIKE '%Refer'`, event.idCode)
  for (const { idCode, list } of lines) {
    openLinkFor(call, { idCode: list })
    if (keepRefer) db.run(`UPDATE listItems SET kind = kind || 'Refer' WHERE idCode = ?`, idCode)
    else db.run('DELETE FROM listItems WHERE idCode = ?', idCode)
  }
  if (!keepRefer) db.run('DELETE FROM contentLinks WHERE subEvent = ? AND event = ?', event.idCode, event.parent)
  const holder = eventRow(call.server, event.parent)
  if (holder) touch(call.server, holder, call.user.idCode)
}

/** Moves an event, with everything below it, to the end of a task list that is open to the caller. */
function moveInto(call: Call, object: Named, list: ContentRow, target: EventRow, keepRefer = false) {
  const { db, server, user } = call
  const { row, role } = eventFor(call, object, Role.executor)
  // whoever leads the project above will lead it as well
  if (!row.parent && role < Role.owner) refuse('没有权限移动此事项', 'event.forbidden')
  refuseFixed(row)
  if (holds(server, row.idCode, target)) refuse('不能移动到自身')
  leaveHome(call, row, keepRefer)
  // it stands there itself now
  db.run('DELETE FROM listItems WHERE event = ? AND list = ?', row.idCode, list.content)
  moveEvent(server, row.idCode, { parent: target, tenant: target.tenant })
  db.run('UPDATE events SET purpose = ? WHERE idCode = ?', purposeBelow(row.purpose), row.idCode)
  addItem(server, { list: list.content, kind: ContentClass.SubEventItem, creator: row.creator, event: row.idCode })
  touch(server, target, user.idCode)
}

answer(codes.moveEvent, call => {
  const { object, target, keepRefer } = call.body as Partial<codes.MoveCall>
  const { link, row } = openTaskList(call, target)
  call.db.transaction(() => moveInto(call, object ?? {}, link, row, !!keepRefer))
  return eventReader(call).self(eventRow(call.server, object?.idCode)!)
})

type ListsBody = { target?: Named; moveList?: Named[]; copyList?: Named[] }

answer(codes.moveEvents, call => {
  const { target, moveList } = call.body as ListsBody
  return orRefused(() => {
    const { row } = eventFor(call, target, Role.member)
    const list = taskListOf(call, row)
    for (const event of eachOnce(moveList)) moveInto(call, event, list, row)
  })
})

const targetOf = (call: Call) => eventFor(call, (call.body as ListsBody).target, Role.member).row

function copied(call: Call) {
  const { copyList } = call.body as ListsBody
  return eachOnce(copyList).map(event => {
    const { row } = eventFor(call, event)
    refuseFixed(row)
    return row
  })
}

/** Copies get their lines at the end of a project's tasks. */
function addCopies(call: Call, holder: EventRow, copies: EventRow[]) {
  const { server, user } = call
  const { content: list } = taskListOf(call, holder)
  const events = copies.map(({ idCode }) => idCode)
  addEventItems(server, { list, kind: ContentClass.SubEventItem, creator: user.idCode, events })
  touch(server, holder, user.idCode)
}

answer(codes.copyEvents, call =>
  orRefusedLater(async () => {
    const { server } = call
    const [events, copying] = [copied(call), copyingBy(call)]
    refuseCopies(server, events, targetOf(call))
    return growing(
      server,
      place => events.map(event => eventCopy(server, event, place, copying)),
      copies => {
        // of what was deleted meanwhile only a part was copied
        copied(call)
        const parent = targetOf(call)
        const idCodes = copies.map(({ idCode }) => idCode)
        moveEvents(server, idCodes, { parent, tenant: parent.tenant })
        addCopies(call, parent, copies)
        for (const end of copying.atEnd) end()
      },
    )
  }),
)

function referTo(call: Call, object: Named, list: ContentRow, holder: EventRow) {
  const { db, server, user } = call
  const { row } = eventFor(call, object)
  refuseFixed(row)
  if (holds(server, row.idCode, holder)) refuse(`${row.title} 不能关联到自身`)
  if (db.get('SELECT 1 FROM listItems WHERE list = ? AND event = ?', list.content, row.idCode))
    refuse(`${row.title} 已在列表中`)
  addItem(server, {
    list: list.content,
    kind: ContentClass.SubEventItemRefer,
    creator: user.idCode,
    event: row.idCode,
  })
}

answer(codes.referEvents, call => {
  const { object, referList = [] } = call.body as { object?: Named; referList?: Named[] }
  const event = eventRow(call.server, object?.idCode) && eventFor(call, object, Role.member).row
  const { link, row } = event ? { link: taskListOf(call, event), row: event } : openTaskList(call, object)
  touch(call.server, row, call.user.idCode)
  return referList.map((one): codes.Referred => {
    try {
      referTo(call, one, link, row)
      return { idCode: one.idCode }
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return { idCode: one.idCode, error: error.code, message: error.message }
    }
  })
})
