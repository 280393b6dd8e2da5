import { ErrorCodes, GroupSovf } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import type { Attachment } from '@/model/events'
import { newIdCode } from '@/model/objects'
import * as codes from '@/model/quota'
import { answer, refuse, type Call } from '../../answers'
import { eventAction, menu, MenuGroup } from '../../menus'
import type { Db } from '../../db'
import { countOf } from '../../paging'
import { globalSettings } from '../../settings'
import { SEES_MESSAGE } from '../chat/tables'
import { eventFor, eventRow, Role, roleIn, SEES_LINK } from '../events/access'
import { memoized } from '../../memoized'
import { treeOf } from '../events/places'
import { holdsFiles } from '../events/tables'
import { seenBy } from '../events/visibility'
import { SEES_COMMENT } from '../contents/commentRecords'
import { classCodesOf } from '../events/records'

const GB = 1024 ** 3
const PAGE = 20
const QUOTA_CLASS = 'morvane.platform.osm.Quota'

/** Every user's space in GB, as the server publishes it. */
globalSettings.quotaSize = 10

/**
 * The files of an event and all that is in it: of the events' texts, their contents and the lines of these. ?2 is the user.
 * `within` says which events these are.
 */
const filesOf = (within: string) => `
  SELECT file.value AS file, events.idCode AS event FROM events, json_each(more, '$.attachments') AS file WHERE ${within}
  UNION ALL SELECT file.value, event FROM events JOIN contentLinks ON events.idCode = event,
    json_each(contentLinks.data, '$.attachments') AS file WHERE ${within} AND ${SEES_LINK}
  UNION ALL SELECT file.value, contentLinks.event FROM events JOIN contentLinks ON events.idCode = contentLinks.event
    JOIN listItems ON content = list, json_each(listItems.data, '$.attachments') AS file
    WHERE ${within} AND ${SEES_LINK}`
const SEEN_LINK = seenBy('?1')

/** An event's index serves each half of it, but none a list of both. */
const IN_PROJECT = filesOf('(events.idCode = ?1 OR events.root = ?1)')
const IN_TASK = filesOf(`events.idCode IN ${treeOf('json_array(?1)')}`)

/** What was sent in the rooms of these events and can be read there. Here ?1 is the user, and ?2 the event. */
const saidIn = (within: string) => `
  SELECT file.value AS file, topics.event FROM events CROSS JOIN topics ON topics.event = events.idCode
    CROSS JOIN noticeContents ON noticeContents.topic = topics.idCode AND ${holdsFiles('data')}
    CROSS JOIN messages ON messages.content = noticeContents.idCode AND messages.state IS NULL AND ${SEES_MESSAGE}
    CROSS JOIN json_each(data, '$.attachments') AS file
    WHERE ${within} AND EXISTS (SELECT 1 FROM topicPeople WHERE topic = topics.idCode AND user = ?1)`
/** What people have written about: texts, contents and lines of these events. Here too, ?1 is the user, and ?2 the event. */
const talkedOf = (within: string) => `
  SELECT events.idCode AS event, titleContent AS target FROM events WHERE ${within}
  UNION ALL SELECT event, content FROM events CROSS JOIN contentLinks ON event = events.idCode
    WHERE ${within} AND ${SEEN_LINK}
  UNION ALL SELECT contentLinks.event, listItems.idCode FROM events CROSS JOIN contentLinks ON contentLinks.event = events.idCode
    CROSS JOIN listItems ON list = content WHERE ${within} AND ${SEEN_LINK}`
const addedIn = (within: string) => `
  SELECT file.value AS file, place.event FROM (${talkedOf(within)}) AS place
    CROSS JOIN comments ON comments.target = place.target AND ${holdsFiles('comments.data')} AND said = 1 AND ${SEES_COMMENT}
    CROSS JOIN json_each(comments.data, '$.attachments') AS file
  UNION ALL SELECT file.value, event FROM events CROSS JOIN contentLinks ON event = events.idCode
    CROSS JOIN financeEntries ON financeEntries.content = contentLinks.content AND saved = 1
    CROSS JOIN json_each(financeEntries.data, '$.attachments') AS file WHERE ${within} AND ${SEEN_LINK}`

const besides = (within: string) => `${saidIn(within)} UNION ALL ${addedIn(within)}`
const BESIDES_IN_PROJECT = besides('(events.idCode = ?2 OR events.root = ?2)')
const BESIDES_IN_TASK = besides(`events.idCode IN ${treeOf('json_array(?2)')}`)

interface FileRow {
  file: string
  event: string
}

answer(codes.getProjectFiles, call => {
  const { server, db, user, vars } = call
  const { row } = eventFor(call, call.object)
  const keyword = String(vars.keyword ?? '').toLowerCase()
  const offset = countOf(vars.offset)
  const holderOf = memoized((idCode: string) => {
    const event = eventRow(server, idCode)
    if (!event || roleIn(call, event) === Role.none) return undefined
    return { idCode, classCodes: classCodesOf(event), title: event.title }
  })
  const stored = db.all<FileRow>(row.parent ? IN_TASK : IN_PROJECT, row.idCode, user.idCode)
  const besides = db.all<FileRow>(row.parent ? BESIDES_IN_TASK : BESIDES_IN_PROJECT, user.idCode, row.idCode)
  const found = [...stored, ...besides].flatMap(({ file, event }) => {
    const attachment = JSON.parse(file) as Attachment
    const bizObject = holderOf(event)
    return bizObject && attachment.filename?.toLowerCase().includes(keyword) ? { ...attachment, bizObject } : []
  })
  // what came at the same moment stays as it lies
  found.sort((one, two) => (two.uploadTime ?? '').localeCompare(one.uploadTime ?? ''))
  return { attachments: found.slice(offset, offset + PAGE), hasMore: found.length > offset + PAGE }
})

/** What the files of one kind of records weigh in each project of ?1. `records` leads from a record to its event. */
const weigh = (records: string, files: string) => `
  SELECT project.idCode AS project, json_extract(file.value, '$.size') AS size FROM ${records}
    CROSS JOIN events AS project ON project.idCode = coalesce(events.root, events.idCode) AND project.creator = ?1
    CROSS JOIN json_each(${files}, '$.attachments') AS file WHERE ${holdsFiles(files)}`

const USED = `SELECT project, sum(size) AS used FROM (
    ${weigh('events', 'events.more')}
    UNION ALL ${weigh('contentLinks CROSS JOIN events ON events.idCode = event', 'contentLinks.data')}
    UNION ALL ${weigh(
      'listItems CROSS JOIN contentLinks ON content = list CROSS JOIN events ON events.idCode = contentLinks.event',
      'listItems.data',
    )}
  ) GROUP BY project HAVING used > 0 ORDER BY used DESC, project`

type Used = { project: string; used: number }

/** Whoever made a project pays for what is stored there, whoever brought it. The largest come first. */
const usedBy = ({ db }: Pick<Call, 'db'>, owner: string) => db.all<Used>(USED, owner)

const toItem = ({ server }: Call, { project, used }: Used): codes.QuotaItem => {
  const row = eventRow(server, project)!
  const { idCode, title, finished } = row
  return { idCode, classCodes: classCodesOf(row), title, state: finished ? '已完成' : '进行中', used }
}

const total = () => Math.round(Number(globalSettings.quotaSize) * GB)
const restOf = (projects: Used[]) => total() - projects.reduce((sum, { used }) => sum + used, 0)

answer(codes.getMyQuota, call => {
  const projects = usedBy(call, call.user.idCode)
  return {
    idCode: newIdCode(QUOTA_CLASS),
    total: total(),
    rest: restOf(projects),
    alarmRest: Math.round(total() / 10),
    valid: true,
    items: projects.slice(0, PAGE).map(one => toItem(call, one)),
    hasMore: projects.length > PAGE,
  }
})

answer(codes.getMyQuotaItems, call => {
  const offset = countOf(call.vars.offset)
  const projects = usedBy(call, call.user.idCode)
  const items = projects.slice(offset, offset + PAGE).map(one => toItem(call, one))
  return { items, hasMore: projects.length > offset + PAGE }
})

const MINUTE = 60_000
/** Weighing all files of somebody takes longest of all that an upload does, and many come at a time. */
const weighed = new WeakMap<Db, Map<string, { used: number; until: number }>>()

/** What was stored since the last weighing counts too. Only who has little space left is weighed each time. */
function hasSpace({ db }: Pick<Call, 'db'>, owner: string, size: number) {
  const known = weighed.get(db) ?? new Map<string, { used: number; until: number }>()
  weighed.set(db, known)
  const last = known.get(owner)
  if (last && Date.now() < last.until && last.used + size <= total()) {
    last.used += size
    return true
  }
  const rest = restOf(usedBy({ db }, owner))
  known.set(owner, { used: total() - rest + size, until: Date.now() + MINUTE })
  return size <= rest
}

/** Refuses a file that the project's maker has no space left for. Messages and comments take up nobody's. */
export function checkSpace({ db }: Pick<Call, 'db'>, content: string | undefined, size: number) {
  const project = db.get<{ creator: string }>(
    `SELECT project.creator FROM events JOIN events AS project ON project.idCode = coalesce(events.root, events.idCode)
      WHERE events.titleContent = ?1 OR events.idCode IN (SELECT event FROM contentLinks WHERE content = ?1
        UNION SELECT contentLinks.event FROM listItems JOIN contentLinks ON content = list WHERE listItems.idCode = ?1)`,
    content ?? '',
  )
  if (project && !hasSpace({ db }, project.creator, size)) refuse('存储空间不足', ErrorCodes.ERROR_NOT_ENOUGH_SPACE)
}

menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  if (!row || roleIn(call, row) === Role.none) return []
  return [
    eventAction('viewAttachment', '项目附件', 'e6fa', 26, {
      clientOptions: { menuGroup: MenuGroup.look, noChange: true },
    }),
  ]
})
