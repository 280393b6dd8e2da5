import { ErrorCodes, GroupSovf } from '../../../src/model/constants'
import { EventClass } from '../../../src/model/eventClasses'
import type { Attachment } from '../../../src/model/events'
import { newIdCode } from '../../../src/model/objects'
import * as codes from '../../../src/model/quota'
import { answer, refuse, type Call } from '../../answers'
import { eventAction, menu, MenuGroup } from '../../menus'
import { countOf } from '../../paging'
import { globalSettings } from '../../settings'
import { eventFor, eventRow, Role, roleIn, SEES_LINK } from '../events/access'
import { classCodesOf } from '../events/records'
import type { EventRow } from '../events/tables'

const GB = 1024 ** 3
const PAGE = 20
const QUOTA_CLASS = 'morvane.platform.osm.Quota'

/** Every user's space in GB, as the server publishes it. */
globalSettings.quotaSize = 10

/** The files of a project and all that is in it: of its events' texts, its contents and their lines. ?2 is the user. */
const FILES = `
  SELECT file.value AS file, events.idCode AS event FROM events, json_each(more, '$.attachments') AS file
    WHERE ?1 IN (events.idCode, events.root)
  UNION ALL SELECT file.value, event FROM contentLinks JOIN events ON events.idCode = event,
    json_each(contentLinks.data, '$.attachments') AS file WHERE ?1 IN (events.idCode, events.root) AND (?2 = '' OR ${SEES_LINK})
  UNION ALL SELECT file.value, contentLinks.event FROM listItems JOIN contentLinks ON content = list
    JOIN events ON events.idCode = contentLinks.event, json_each(listItems.data, '$.attachments') AS file
    WHERE ?1 IN (events.idCode, events.root) AND (?2 = '' OR ${SEES_LINK})`

interface FileRow {
  file: string
  event: string
}

answer(codes.getProjectFiles, call => {
  const { server, db, user, vars } = call
  const { row } = eventFor(call, call.object)
  const keyword = String(vars.keyword ?? '').toLowerCase()
  const offset = countOf(vars.offset)
  const holders = new Map<string, EventRow | undefined>()
  function holderOf(idCode: string) {
    if (!holders.has(idCode)) {
      const event = eventRow(server, idCode)
      holders.set(idCode, event && roleIn(call, event) > Role.none ? event : undefined)
    }
    return holders.get(idCode)
  }
  const found = db.all<FileRow>(FILES, row.idCode, user.idCode).flatMap(({ file, event }) => {
    const stored = JSON.parse(file) as Attachment
    const holder = holderOf(event)
    if (!holder || !stored.filename?.toLowerCase().includes(keyword)) return []
    const bizObject = { idCode: event, classCodes: classCodesOf(holder), title: holder.title }
    return { ...stored, bizObject }
  })
  found.sort(
    (one, two) => (two.uploadTime ?? '').localeCompare(one.uploadTime ?? '') || one.idCode.localeCompare(two.idCode),
  )
  return { attachments: found.slice(offset, offset + PAGE), hasMore: found.length > offset + PAGE }
})

const usedIn = ({ db }: Pick<Call, 'db'>, project: string) =>
  db
    .all<FileRow>(FILES, project, '')
    .reduce((sum, { file }) => sum + (Number((JSON.parse(file) as Attachment).size) || 0), 0)

/** Whoever made a project pays for what is stored there, whoever brought it. The largest come first. */
function itemsOf(call: Pick<Call, 'db'>, owner: string): codes.QuotaItem[] {
  return call.db
    .all<EventRow>('SELECT * FROM events WHERE creator = ? AND root IS NULL', owner)
    .map(row => ({
      idCode: row.idCode,
      classCodes: classCodesOf(row),
      title: row.title,
      state: row.finished ? '已完成' : '进行中',
      used: usedIn(call, row.idCode),
    }))
    .filter(({ used }) => used > 0)
    .sort((one, two) => two.used - one.used || one.idCode.localeCompare(two.idCode))
}

const total = () => Math.round(Number(globalSettings.quotaSize) * GB)
const restOf = (items: codes.QuotaItem[]) => total() - items.reduce((sum, { used }) => sum + used, 0)

answer(codes.getMyQuota, call => {
  const items = itemsOf(call, call.user.idCode)
  return {
    idCode: newIdCode(QUOTA_CLASS),
    total: total(),
    rest: restOf(items),
    alarmRest: Math.round(total() / 10),
    valid: true,
    items: items.slice(0, PAGE),
    hasMore: items.length > PAGE,
  }
})

answer(codes.getMyQuotaItems, call => {
  const offset = countOf(call.vars.offset)
  const items = itemsOf(call, call.user.idCode)
  return { items: items.slice(offset, offset + PAGE), hasMore: items.length > offset + PAGE }
})

/** Refuses a file that the project's maker has no space left for. Messages and comments take up nobody's. */
export function checkSpace({ db }: Pick<Call, 'db'>, content: string | undefined, size: number) {
  const found = db.get<{ root: string }>(
    `SELECT coalesce(root, events.idCode) AS root FROM events
      WHERE titleContent = ?1 OR events.idCode IN (SELECT event FROM contentLinks WHERE content = ?1
        UNION SELECT contentLinks.event FROM listItems JOIN contentLinks ON content = list WHERE listItems.idCode = ?1)`,
    content ?? '',
  )
  const project = found && db.get<EventRow>('SELECT * FROM events WHERE idCode = ?', found.root)
  if (project && restOf(itemsOf({ db }, project.creator)) < size)
    refuse('存储空间不足', ErrorCodes.ERROR_NOT_ENOUGH_SPACE)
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
