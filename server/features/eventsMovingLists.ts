import { ContentClass, EventClass } from '../../src/model/eventClasses'
import { checkListToTask, checkListToTasks } from '../../src/model/moving'
import { answer, refuse, type Call } from '../answers'
import { makeTask, taskListOf } from './checkList'
import { openLinkFor, takenLinkFor } from './eventsLinks'
import { moveContent } from './eventsMoving'
import type { ItemRow } from './eventsTables'
import { addEvent, addItem, touch } from './eventsWrite'

const checkListOnly = <Found extends ReturnType<typeof openLinkFor>>(found: Found) =>
  found.link.kind === ContentClass.CheckList ? found : refuse('请选择检查清单')

answer(checkListToTasks, call => {
  const { link, row } = checkListOnly(openLinkFor(call, call.object))
  const lines = call.db.all<ItemRow>(
    'SELECT * FROM listItems WHERE list = ? AND event IS NULL AND newEditing = 0 ORDER BY position, rowid',
    link.content,
  )
  call.db.transaction(() => lines.forEach(line => makeTask(call, line, row)))
})

/** The list goes into the new task. */
function wrap(call: Call) {
  const { server, user } = call
  const { link, row } = checkListOnly(takenLinkFor(call, call.object))
  const purpose = EventClass.Task
  const task = addEvent(server, { purpose, title: link.title, parent: row, creator: user.idCode, tenant: row.tenant })
  const list = taskListOf(call, row).content
  addItem(server, { list, kind: ContentClass.SubEventItem, creator: user.idCode, event: task.idCode })
  moveContent(call, link, task)
  touch(server, row, user.idCode)
}
answer(checkListToTask, call => call.db.transaction(() => wrap(call)))
