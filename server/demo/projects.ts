import { ATTACHMENT, ContentClass, EventClass } from '@/model/eventClasses'
import type { Attachment } from '@/model/events'
import { richOf } from '@/model/richText'
import { takeSnapshot } from '../features/events/snapshots'
import type { EventRow } from '../features/events/tables'
import { addContent, addEvent, addItem, inviteTo, setMember } from '../features/events/write'
import { addTimes } from '../features/schedules/times'
import { dayOf, midnight } from '../days'
import type { RepeatRule } from '../features/schedules/tables'
import type { TeamServer } from '../teamServer'
import { addUser, UNREGISTERED } from '../users'
import { demoId } from './ids'
import { personId, workspaceId } from './people'
import { projects, type DemoItem, type DemoProject } from './projectTexts'

const DAY = 86_400_000
const HOUR = 3_600_000

/** Times are counted from the day on which the demo team is made, so that it has something to do today. */
const at = (day: number, hour: number) => midnight(day) + hour * HOUR
const iso = (time: number) => new Date(time).toISOString()

function addList(server: TeamServer, { idCode, creator, createTime }: EventRow, kind: string, title: string) {
  return addContent(server, { event: idCode, kind, creator, title, time: createTime }).content
}

export function addTasks(server: TeamServer, project: EventRow, title: string, items: DemoItem[]) {
  const list = addList(server, project, ContentClass.SubEventList, title)
  items.forEach(({ title: name, who, done, due, text }, n) => {
    const task = addEvent(server, {
      idCode: demoId(EventClass.Event, `${project.title} ${name}`),
      purpose: EventClass.Task,
      title: name,
      parent: project,
      creator: project.creator,
      tenant: project.tenant,
      finished: done,
      endTime: due === undefined ? null : iso(at(due, due ? 18 : 23)),
      time: project.createTime + (n + 1) * HOUR,
      more: { text },
    })
    if (due !== undefined) addTimes(server, task)
    if (who) setMember(server, task.idCode, personId(who), { executor: 1 })
    addItem(server, { list, kind: ContentClass.SubEventItem, creator: project.creator, event: task.idCode })
  })
}

export function addChecks(server: TeamServer, project: EventRow, title: string, items: DemoItem[]) {
  const list = addList(server, project, ContentClass.CheckList, title)
  for (const { title: name, done } of items) {
    addItem(server, { list, kind: ContentClass.CheckItem, creator: project.creator, title: name, finished: done })
  }
}

const coverOf = (name: string) => `/static/imgs/covers/${name}.svg`

export const toFile = ([filename, picture]: [string, string], hoursAgo: number): Attachment => ({
  idCode: demoId(ATTACHMENT, filename),
  classCodes: [ATTACHMENT],
  key: coverOf(picture),
  thumbnail: coverOf(picture),
  previewUrl: coverOf(picture),
  filename,
  fileType: 'image',
  fileext: 'svg',
  size: (filename.length * 173 + picture.length * 41) * 1024,
  uploadTime: iso(Date.now() - hoursAgo * HOUR),
})

/** Today counts. */
const daysUntil = (weekday: number) => (weekday + 7 - new Date(`${dayOf(Date.now())}T00:00:00Z`).getUTCDay()) % 7

function addProject(server: TeamServer, project: DemoProject, order: number) {
  const { title, team, people, cover, text, weekly, finished, tasks = {}, checks = {}, files = {}, result } = project
  const [weekday, from, to] = weekly ?? [0, 9, 18]
  const next = weekly && daysUntil(weekday)
  const days: DemoProject['days'] = next === undefined ? project.days : [next, next]
  const [owner, ...others] = people
  const changed = Date.now() - order * 5 * HOUR - 7 * 60_000
  const row = addEvent(server, {
    idCode: demoId(EventClass.Event, title),
    purpose: project.conference ? EventClass.Conference : EventClass.Project,
    title,
    tenant: workspaceId(team),
    creator: personId(owner!),
    icon: cover ? coverOf(cover) : '',
    startTime: days && iso(at(days[0], from)),
    endTime: days && iso(at(days[1], to)),
    finished,
    public: project.open,
    time: changed - 30 * DAY,
    more: {
      text,
      attachments: Object.entries(files).map((file, order) => toFile(file, 72 + order)),
      settings: { allowEnterChildren: true, allowJoinBySelf: !!project.open, allowComment: true },
    },
  })
  others.forEach((name, n) => setMember(server, row.idCode, personId(name), { executor: n === 0 ? 1 : 0 }))
  for (const [phone, name] of Object.entries(project.guests ?? {})) {
    const { idCode } = addUser(server, { account: phone, name: UNREGISTERED, registered: false })
    inviteTo(server, row.idCode, [{ user: idCode, name }])
  }
  if (days) addTimes(server, row)
  const rule: RepeatRule = { unit: 2, days: [weekday] }
  if (weekly) server.db.run('UPDATE events SET repeatRule = ? WHERE idCode = ?', JSON.stringify(rule), row.idCode)
  for (const [name, items] of Object.entries(tasks)) addTasks(server, row, name, items)
  for (const [name, [day, from, to]] of Object.entries(project.spans ?? {})) {
    const data = { startTime: iso(at(day, from)), endTime: iso(at(day, to)) }
    addContent(server, { event: row.idCode, kind: ContentClass.TimeSection, creator: row.creator, title: name, data })
  }
  for (const [name, items] of Object.entries(checks)) addChecks(server, row, name, items)
  if (result) {
    const kind = ContentClass.Result
    addContent(server, { event: row.idCode, kind, creator: row.creator, data: { text: richOf(result) } })
  }
  if (project.snapshot) takeSnapshot({ server, user: { idCode: row.creator } }, row)
  server.db.run('UPDATE events SET changedAt = ? WHERE idCode = ?', changed, row.idCode)
  for (const name of project.topped ?? []) {
    server.db.insert('eventsTopped', { user: personId(name), event: row.idCode, changedAt: changed })
  }
}

/** A dozen projects of a design company, some finished, some late. */
export function addProjects(server: TeamServer) {
  server.db.transaction(() => projects.forEach((project, order) => addProject(server, project, order)))
}
