import type { TeamServer } from '../teamServer'
import type { ContentRow, EventRow, ItemRow } from './eventsTables'
import { addContent, addEvent, addItem } from './eventsWrite'

interface Copying {
  /** who makes the copy, and owns the events in it */
  creator: string
  /** nothing is done yet in the copy of a template */
  afresh?: boolean
}

/** A task that lives in the copied event is copied along; what lives elsewhere is referred to by the copy as well. */
function copyTask(server: TeamServer, idCode: string, from: string, target: EventRow, copying: Copying) {
  const task = server.db.get<EventRow>('SELECT * FROM events WHERE idCode = ?', idCode)
  if (task?.parent !== from) return idCode
  const { purpose, title, icon, startTime, endTime } = task
  const copy = addEvent(server, {
    purpose,
    title,
    icon,
    parent: target,
    tenant: target.tenant,
    creator: copying.creator,
    more: JSON.parse(task.more) as object,
    ...(copying.afresh ? {} : { startTime, endTime, finished: !!task.finished }),
  })
  copyContents(server, task, copy, copying)
  return copy.idCode
}

/** Puts a copy of one content, with the lines in it, at the end of another event. */
export function copyContent(server: TeamServer, link: ContentRow, target: EventRow, copying: Copying) {
  const { creator, afresh } = copying
  const task = (idCode: string | null) => (idCode ? copyTask(server, idCode, link.event, target, copying) : undefined)
  const { content } = addContent(server, {
    event: target.idCode,
    kind: link.kind,
    title: link.title,
    creator,
    subEvent: task(link.subEvent),
    data: JSON.parse(link.data) as Record<string, unknown>,
  })
  for (const item of server.db.all<ItemRow>('SELECT * FROM listItems WHERE list = ? ORDER BY position', link.content)) {
    addItem(server, {
      list: content,
      kind: item.kind,
      title: item.title,
      creator,
      event: task(item.event),
      finished: !afresh && !!item.finished,
    })
  }
}

/** Private contents stay where they are. */
export function copyContents(server: TeamServer, from: EventRow, target: EventRow, copying: Copying) {
  const links = server.db.all<ContentRow>(
    'SELECT * FROM contentLinks WHERE event = ? AND isPrivate = 0 ORDER BY position',
    from.idCode,
  )
  for (const link of links) copyContent(server, link, target, copying)
}
