import { ContentClass, EventClass } from '../../src/model/eventClasses'
import type { EventRow } from '../features/eventsTables'
import { addContent, addEvent, addItem, setMember } from '../features/eventsWrite'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId, workspaceId } from './people'
import { projects, type DemoItem, type DemoProject } from './projectTexts'

const DAY = 86_400_000
const HOUR = 3_600_000

/** Times are counted from the day on which the demo team is made, so that it has something to do today. */
const at = (day: number, hour: number) => {
  const midnight = new Date()
  midnight.setHours(0, 0, 0, 0)
  return midnight.getTime() + day * DAY + hour * HOUR
}
const iso = (time: number) => new Date(time).toISOString()

const ITEM_KINDS = {
  tasks: { list: ContentClass.SubEventList, item: ContentClass.SubEventItem, purpose: EventClass.Task },
  checks: { list: ContentClass.CheckList, item: ContentClass.CheckItem, purpose: EventClass.Simple },
} as const

function addItems(
  server: TeamServer,
  project: EventRow,
  kind: keyof typeof ITEM_KINDS,
  title: string,
  items: DemoItem[],
) {
  const { list, item, purpose } = ITEM_KINDS[kind]
  const link = addContent(server, {
    event: project.idCode,
    kind: list,
    creator: project.creator,
    title,
    time: project.createTime,
  })
  items.forEach(({ title: name, who, done, due, text, tags = [] }, n) => {
    const task = addEvent(server, {
      idCode: demoId(EventClass.Event, `${project.title} ${name}`),
      purpose,
      title: name,
      parent: project,
      creator: project.creator,
      tenant: project.tenant,
      finished: done,
      endTime: due === undefined ? null : iso(at(due, due ? 18 : 23)),
      time: project.createTime + (n + 1) * HOUR,
      more: { text, tags: tags.map(tag => ({ title: tag })) },
    })
    if (who) setMember(server, task.idCode, personId(who), { executor: 1 })
    addItem(server, { list: link.content, kind: item, event: task.idCode })
  })
}

function addProject(server: TeamServer, project: DemoProject, order: number) {
  const { title, team, people, cover, text, days, finished, tasks = {}, checks = {}, result } = project
  const [owner, ...others] = people
  const changed = Date.now() - order * 5 * HOUR - 7 * 60_000
  const row = addEvent(server, {
    idCode: demoId(EventClass.Event, title),
    purpose: project.conference ? EventClass.Conference : EventClass.Project,
    title,
    tenant: workspaceId(team),
    creator: personId(owner!),
    icon: cover ? `/static/imgs/covers/${cover}.svg` : '',
    startTime: days && iso(at(days[0], 9)),
    endTime: days && iso(at(days[1], 18)),
    finished,
    time: changed - 30 * DAY,
    more: { text, settings: { allowEnterChildren: true, allowJoinBySelf: false, allowComment: true } },
  })
  others.forEach((name, n) => setMember(server, row.idCode, personId(name), { executor: n === 0 ? 1 : 0 }))
  if (days) {
    addContent(server, {
      event: row.idCode,
      kind: ContentClass.Schedule,
      creator: row.creator,
      title: '时间',
      data: { startTime: row.startTime, endTime: row.endTime },
      time: row.createTime,
    })
  }
  for (const [name, items] of Object.entries(tasks)) addItems(server, row, 'tasks', name, items)
  for (const [name, items] of Object.entries(checks)) addItems(server, row, 'checks', name, items)
  if (result) {
    const kind = ContentClass.Result
    addContent(server, { event: row.idCode, kind, creator: row.creator, title: '成果', data: { text: result } })
  }
  server.db.run('UPDATE events SET changedAt = ? WHERE idCode = ?', changed, row.idCode)
  for (const name of project.topped ?? []) {
    server.db.run('INSERT INTO eventsTopped VALUES (?, ?, ?)', personId(name), row.idCode, changed)
  }
}

/** A dozen projects of a design company, some finished, some late. */
export function addProjects(server: TeamServer) {
  server.db.transaction(() => projects.forEach((project, order) => addProject(server, project, order)))
}
