import { ContentClass, EventClass } from '@/model/eventClasses'
import * as codes from '@/model/moving'
import { answer, refuse, type Call } from '../../../answers'
import { makeTask } from '../../contents/checkList'
import { openLinkFor, takenLinkFor } from '../links'
import { moveContent } from './moving'
import { keepRoom } from '../places'
import { removeItem } from '../remove'
import type { ItemRow } from '../tables'
import { addContent, addEvent, touch } from '../write'
import { lineToCard } from '../../contents/subEvents'

const only = <Found extends ReturnType<typeof openLinkFor>>(kind: string, found: Found) =>
  found.link.kind === kind ? found : refuse('此内容不能转换')
const linesOf = ({ db }: Call, list: string) =>
  db.all<ItemRow>('SELECT * FROM listItems WHERE list = ? ORDER BY position, rowid', list)

answer(codes.checkListToTasks, call => {
  const { link, row } = only(ContentClass.CheckList, openLinkFor(call, call.object))
  const lines = linesOf(call, link.content).filter(line => !line.event && !line.newEditing)
  call.db.transaction(() => lines.forEach(line => makeTask(call, line, row)))
})

/** Each task stands in the event as a card of its own, in place of the list. */
answer(codes.taskListToCards, call => {
  const { db, server, user } = call
  const { link, row } = only(ContentClass.SubEventList, takenLinkFor(call, call.object))
  db.transaction(() => {
    linesOf(call, link.content).forEach((line, place) => {
      const { event } = line
      if (!event || line.newEditing) return removeItem(server, line)
      lineToCard(call, { ...line, event }, row, link.position + place / 1000)
    })
    db.run('DELETE FROM contentLinks WHERE idCode = ?', link.idCode)
    keepRoom(server, 'contentLinks', row.idCode)
    touch(server, row, user.idCode)
  })
})

/** The list goes into a new task, which stands as a card in its place. */
const wrap = (kind: string) => (call: Call) => {
  const { db, server, user } = call
  const { link, row } = only(kind, takenLinkFor(call, call.object))
  const { idCode: creator } = user
  db.transaction(() => {
    const { title } = link
    const task = addEvent(server, { purpose: EventClass.Task, title, parent: row, creator, tenant: row.tenant })
    moveContent(call, link, task)
    const card = { kind: ContentClass.SubEvent, title: '子项', position: link.position }
    addContent(server, { ...card, event: row.idCode, creator, subEvent: task.idCode })
    touch(server, row, creator)
  })
}
answer(codes.checkListToTask, wrap(ContentClass.CheckList))
answer(codes.taskListToTask, wrap(ContentClass.SubEventList))
