import { expect, test } from 'vitest'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as events from '@/model/eventCodes'
import { FormClass } from '@/model/forms'
import { moveEvent } from '@/model/moving'
import { getBeingId } from '@/model/objects'
import { ScheduleClass } from '@/model/schedules'
import { demoId } from '../../demo/ids'
import { callAll, naming } from '../../testCalls'
import { startTeam, type Name } from '../../testTeam'
import { eventRow } from './access'
import type { EventRow } from './tables'
import { addContent, addEvent, addItem } from './write'

const team = startTeam()
const { call } = team

const IN = '(SELECT idCode FROM events WHERE ?1 IN (idCode, parent))'

/** The calls by which somebody changes an event, or a task in it, whatever he calls and wherever he could bring it. */
async function changedBy(name: Name, event: EventRow, isFixed: string) {
  const { db } = team.server
  const records = () =>
    new Map(
      db
        .all<{ id: string; said: string }>(
          `SELECT idCode AS id, json_array(title, startTime, endTime, parent, more ->> '$.text', more ->> '$.links') AS said
             FROM events WHERE idCode IN ${IN}
           UNION ALL SELECT idCode, json_array(event, title, data, isPrivate) FROM contentLinks
             WHERE event IN ${IN} AND ${isFixed}
           UNION ALL SELECT listItems.idCode, json_array(list, listItems.title, finished, listItems.data)
             FROM listItems JOIN contentLinks ON content = list WHERE contentLinks.event IN ${IN} AND ${isFixed}`,
          event.idCode,
        )
        .map(({ id, said }) => [id, said]),
    )
  const held = db.all<{ id: string }>(
    `SELECT idCode AS id FROM events WHERE idCode IN ${IN} UNION SELECT titleContent FROM events WHERE idCode IN ${IN}
     UNION SELECT idCode FROM contentLinks WHERE event IN ${IN} UNION SELECT content FROM contentLinks WHERE event IN ${IN}
     UNION SELECT idCode FROM listItems WHERE list IN (SELECT content FROM contentLinks WHERE event IN ${IN})`,
    event.idCode,
  )
  // a date goes by a name of its own
  const ids = held.flatMap(({ id }) =>
    id.startsWith(EventClass.Event) ? [id, `${ScheduleClass.Schedule}@${getBeingId(id)}`] : id,
  )
  const { idCode } = await call(name, events.newEvent, { vars: {} })
  const own = { event: idCode, creator: event.creator }
  const list = addContent(team.server, { ...own, kind: ContentClass.SubEventList })
  const others = [list, addContent(team.server, { ...own, kind: ContentClass.Fee }), addTask(list, '另一项')]
  const before = records()
  const changed = new Set<string>()
  await callAll(
    team,
    name,
    ids.flatMap(id => [
      naming(id),
      naming(id, { idCode: list.content }),
      ...others.map(one => naming(one.idCode, { idCode: id })),
    ]),
    code => {
      const after = records()
      if ([...before].some(([id, said]) => after.get(id) !== said) || after.size > before.size) changed.add(code)
    },
  )
  return [...changed]
}

function addTask(list: { event: string; content: string; creator: string }, title: string) {
  const { server } = team
  const parent = eventRow(server, list.event)!
  const { creator, content } = list
  const task = addEvent(server, { purpose: EventClass.Task, title, parent, creator, tenant: parent.tenant })
  addItem(server, { list: content, kind: ContentClass.SubEventItem, creator, event: task.idCode })
  return task
}

test('between two approvers an application is what the first has agreed on, with all that stands in it', async () => {
  const { server } = team
  const application = eventRow(server, demoId(EventClass.Event, '采购申请'))!
  const { creator, idCode: event } = application
  const data = { total: 100, form: server.db.get<{ idCode: string }>('SELECT idCode FROM forms')!.idCode }
  for (const kind of [ContentClass.Fee, ContentClass.Result, FormClass.Content])
    addContent(server, { event, creator, kind, data })
  const task = addTask(addContent(server, { event, creator, kind: ContentClass.SubEventList }), '射灯')
  for (const kind of [ContentClass.Fee, ContentClass.Result])
    addContent(server, { event: task.idCode, creator, kind, data })
  // as a whole it may go on to another place, or go
  expect(await changedBy('王雨桐', application, 'true')).toEqual([events.deleteEvent, moveEvent])
})
