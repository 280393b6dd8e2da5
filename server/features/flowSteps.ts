import { EventClass } from '../../src/model/eventClasses'
import { newIdCode } from '../../src/model/objects'
import { dayOf } from '../days'
import type { TeamServer } from '../teamServer'
import { eventRow, moreOf } from './eventsAccess'
import type { EventRow } from './eventsTables'
import { saveMore, setMember } from './eventsWrite'
import type { LogRow, StepRow } from './flowTables'
import { notify } from './notices'
import { membershipOf } from './teams'

const LOG = 'kelbo.eventflow.ActionLog'

export const stepsOf = ({ db }: TeamServer, event: string) =>
  db.all<StepRow>('SELECT * FROM flowSteps WHERE event = ? ORDER BY id', event)
export const logsOf = ({ db }: TeamServer, { id }: StepRow) =>
  db.all<LogRow>('SELECT * FROM flowLogs WHERE step = ? ORDER BY rowid', id)

/** The last step, until everybody has acted in it. */
export function activeStep(server: TeamServer, event: string) {
  const step = stepsOf(server, event).at(-1)
  return step && logsOf(server, step).some(({ finished }) => !finished) ? step : undefined
}

const aboutEvent = ({ idCode, purpose, title }: EventRow) => [
  { idCode, classCodes: [EventClass.Event, purpose], title },
]

/** Brings a flow to whose turn it is. They become members, find it among their to-dos and are told. */
export function enterStep(server: TeamServer, event: EventRow, position: number, from: string) {
  const { db } = server
  const approvers = position ? (moreOf(event).approvers?.[position - 1] ?? []) : []
  // whoever has left the workspace can't answer, and its maker does instead
  const present = approvers.filter(user => membershipOf(server, event.tenant, user))
  const maker = db.get<{ creator: string }>('SELECT creator FROM teams WHERE idCode = ?', event.tenant)!.creator
  const owners = position ? new Set(present.length ? present : [maker]) : [event.creator]
  db.run('INSERT INTO flowSteps (event, position) VALUES (?, ?)', event.idCode, position)
  const { id } = stepsOf(server, event.idCode).at(-1)!
  for (const owner of owners) {
    db.run('INSERT INTO flowLogs (idCode, step, owner) VALUES (?, ?, ?)', newIdCode(LOG), id, owner)
    if (owner !== event.creator) setMember(server, event.idCode, owner)
    db.run('INSERT OR IGNORE INTO eventTodos VALUES (?, ?)', owner, event.idCode)
    notify(server, owner, {
      creator: from,
      title: `${position ? '请处理' : '被退回'}：${event.title}`,
      about: aboutEvent(event),
    })
  }
}

/** Nobody has anything to do in it any more. */
export function endFlow(server: TeamServer, event: EventRow, from: string, title: string) {
  server.db.run('UPDATE events SET finished = 1 WHERE idCode = ?', event.idCode)
  notify(server, event.creator, { creator: from, title: `${title}：${event.title}`, about: aboutEvent(event) })
}

/** A flow task begins with its maker's step. What he asks for isn't done before the last approver agrees. */
export function beginFlow(server: TeamServer, { idCode }: EventRow, approvers: string[][]) {
  const event = eventRow(server, idCode)
  if (event?.purpose !== EventClass.FlowTask || stepsOf(server, idCode).length) return
  server.db.transaction(() => {
    enterStep(server, event, 0, event.creator)
    const { id } = stepsOf(server, event.idCode)[0]!
    const serialNo = `${dayOf(Date.now()).replaceAll('-', '')}${String(id).padStart(4, '0')}`
    const more = { ...moreOf(event), approvers, serialNo }
    saveMore(server, event.idCode, { ...more, templateSettings: { ...more.templateSettings, noManualFinish: true } })
  })
}
