import { ContentClass, EventClass } from '@/model/eventClasses'
import * as codes from '@/model/moving'
import { answer, refuse, type Call } from '../../../answers'
import { becomeTasks, taskFrom } from '../../contents/checkList'
import { heirOf, talkGoesOn } from '../heirs'
import { openLinkFor, takenLinkFor } from '../links'
import { growing } from '../growing'
import { keepRoom, moveContent, moveEvents } from '../places'
import { removeItem } from '../remove'
import type { EventRow, ItemRow } from '../tables'
import { addContent, addEvent, touch } from '../write'
import { lineToCard, staysWhereItIs } from '../../contents/subEvents'

const only = <Found extends ReturnType<typeof openLinkFor>>(kind: string, found: Found) =>
  found.link.kind === kind ? found : refuse('此内容不能转换')
const linesOf = ({ db }: Call, list: string) =>
  db.all<ItemRow>('SELECT * FROM listItems WHERE list = ? ORDER BY position, rowid', list)

/** The lines of a check list that aren't tasks yet. */
function checksOf(call: Call) {
  const { link, row } = only(ContentClass.CheckList, openLinkFor(call, call.object))
  return { link, row, checks: linesOf(call, link.content).filter(line => !line.event && !line.newEditing) }
}

answer(codes.checkListToTasks, call => {
  const { server } = call
  const { checks: known } = checksOf(call)
  function* makeTasks(place: EventRow) {
    const tasks = new Map<string, EventRow>()
    for (const check of known) {
      tasks.set(JSON.stringify(check), taskFrom(call, check, place))
      yield
    }
    return tasks
  }
  return growing(
    server,
    place => [makeTasks(place)],
    ([tasks]) => {
      const { checks, link, row } = checksOf(call)
      const grown = checks.flatMap(check => tasks!.get(JSON.stringify(check))?.idCode ?? [])
      moveEvents(server, grown, { parent: row, tenant: row.tenant })
      // what somebody has written meanwhile counts
      const made = checks.map(item => ({ item, task: tasks!.get(JSON.stringify(item)) ?? taskFrom(call, item, row) }))
      if (made.length) becomeTasks(call, made, row, link)
    },
  )
})

/** Each task stands in the event as a card of its own, in place of the list. */
answer(codes.taskListToCards, call => {
  const { db, server, user } = call
  const { link, row } = only(ContentClass.SubEventList, takenLinkFor(call, call.object))
  db.transaction(() => {
    linesOf(call, link.content).forEach((line, place) => {
      const { event } = line
      if (!event || line.newEditing || staysWhereItIs(call, line, link)) return removeItem(server, line)
      lineToCard(call, { ...line, event }, link, link.position + place / 1000)
    })
    talkGoesOn(server, [[link.content, row.titleContent]], link)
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
    moveContent(server, link, task)
    const card = { kind: ContentClass.SubEvent, position: link.position }
    addContent(server, { ...card, event: row.idCode, subEvent: task.idCode, ...heirOf(link, creator) })
    touch(server, row, creator)
  })
}
answer(codes.checkListToTask, wrap(ContentClass.CheckList))
answer(codes.taskListToTask, wrap(ContentClass.SubEventList))
