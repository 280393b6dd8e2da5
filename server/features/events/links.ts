import { ContentClass } from '@/model/eventClasses'
import type { ContentLink } from '@/model/events'
import { getClassCode } from '@/model/objects'
import { refuse, type Call } from '../../answers'
import { commentCount } from '../contents/commentRecords'
import { eventFor, eventRow, eventRows, Role, roleIn, SEES_LINK } from './access'
import { eventReader, type EventReader } from './eventReader'
import { cardOf, contentData } from './kinds'
import { agreedIn, refuseAgreed, refuseTaken } from './locks'
import { eventsIn } from './places'
import { iso } from './records'
import { linkOptions } from './rights'
import type { ContentRow, EventRow } from './tables'

type NamedLink = ContentRow & { creatorName: string | null; items: number }
type Caller = Pick<Call, 'server' | 'user'> & { roles?: Map<string, Role> }

const LINKS = `SELECT contentLinks.*, (SELECT name FROM users WHERE idCode = contentLinks.creator) AS creatorName,
  (SELECT count(*) FROM listItems WHERE list = content) AS items FROM contentLinks`

/** As it stood when a snapshot was taken: it never changes again. */
const isFrozen = ({ content }: ContentRow) => getClassCode(content) === ContentClass.SnapshotContent

function toLink(
  caller: Caller,
  row: NamedLink,
  mayEdit: boolean,
  events: ReturnType<EventReader['cards']>,
): ContentLink {
  const stored = JSON.parse(row.data) as object
  const card = cardOf(row.kind, isFrozen(row))
  const editable = mayEdit && !row.locked && !isFrozen(row)
  return {
    idCode: row.idCode,
    classCodes: [ContentClass.Link, ...(isFrozen(row) ? [ContentClass.SnapshotLink] : [])],
    contentClassCode: row.kind,
    title: row.title,
    index: row.position,
    source: { idCode: row.event },
    creator: { idCode: row.creator, name: row.creatorName ?? '' },
    createTime: iso(row.createTime),
    _created_by: iso(row.createTime),
    content: {
      ...(isFrozen(row) ? stored : contentData(stored, row, caller)),
      ...(row.subEvent && { event: events.get(row.subEvent) }),
      idCode: row.content,
      _commentCount: commentCount(caller, row.content),
      ...(row.items && { _itemCount: row.items }),
      classCodes: [isFrozen(row) ? ContentClass.SnapshotContent : row.kind],
    },
    // false means locked, for everybody; who may not edit gets neither
    writeable: row.locked ? false : editable || null,
    readonly: !!row.locked,
    isPrivate: row.isPrivate,
    whiteList: (JSON.parse(row.whiteList) as string[]).map(idCode => ({ idCode })),
    _settings: { ...(card && { detailCard: { viewPath: card } }), option: linkOptions(row.kind, editable) },
  }
}

function toLinks({ server, user, roles }: Caller, rows: NamedLink[], role: Role) {
  const shown = rows.flatMap(({ subEvent }) => subEvent ?? [])
  const events = shown.length ? eventRows(server, shown) : []
  const caller = { server, user, roles }
  const holder = rows[0]?.event
  const seen = events.filter(event => event.parent === holder || roleIn(caller, event) > Role.none)
  const cards = eventReader(caller).cards(seen)
  const isFixed = agreedIn(server, eventRow(server, holder))
  return rows
    .filter(row => !row.subEvent || cards.has(row.subEvent))
    .map(row => toLink(caller, row, role >= Role.member && !isFixed(row.kind), cards))
}

/** The contents of an event that the user may see, in their order. */
export function linksOf(caller: Caller, event: EventRow, role: Role, from = 0, size = -1): ContentLink[] {
  const rows = caller.server.db.all<NamedLink>(
    `${LINKS} WHERE event = ?1 AND ${SEES_LINK} ORDER BY position, contentLinks.idCode LIMIT ?3 OFFSET ?4`,
    event.idCode,
    caller.user.idCode,
    size,
    from,
  )
  return toLinks(caller, rows, role)
}

const shownLink = ({ server, user }: Caller, idCode = '') =>
  server.db.get<NamedLink>(
    `${LINKS} WHERE (contentLinks.idCode = ?1 OR content = ?1) AND ${SEES_LINK}`,
    idCode,
    user.idCode,
  )

/** Whether somebody sees a content where it stands. */
export function seesContent(caller: Caller, idCode: string) {
  const row = shownLink(caller, idCode)
  return !!row && roleIn(caller, eventRow(caller.server, row.event)!) > Role.none
}

/** A content link by its own id or its content's, if the caller may do with it what `least` may. */
export function linkFor(caller: Caller, object: { idCode?: string } | undefined, least: Role = Role.reader) {
  const row = shownLink(caller, object?.idCode)
  if (!row) refuse('内容不存在或没有权限查看', 'content.notFound')
  return { link: row, ...eventFor(caller, { idCode: row.event }, least) }
}

/** Nobody locks what he couldn't unlock. */
export const mayLock = ({ user }: Caller, { creator }: ContentRow, role: Role) =>
  creator === user.idCode || role >= Role.owner

/** An event that gets a further content of this kind. */
export function eventToFill(caller: Caller, object: { idCode?: string } | undefined, kind: string) {
  const found = eventFor(caller, object, Role.member)
  refuseAgreed(caller.server, found.row, kind)
  return found
}

/** The same for a write: what is locked changes for nobody. */
export function openLinkFor(caller: Caller, object: { idCode?: string } | undefined) {
  const found = linkFor(caller, object, Role.member)
  if (found.link.locked) refuse('内容已锁定，不能修改', 'content.locked')
  refuseAgreed(caller.server, found.row, found.link.kind)
  return found
}

/**
 * The same for taking it away. What somebody else put there goes only with the right to change the event, and the
 * events in it only with the right to change them.
 */
export function takenLinkFor(caller: Caller, object: { idCode?: string } | undefined) {
  const found = openLinkFor(caller, object)
  refuseTaken(caller.server, eventsIn(caller.server, found.link))
  if (!mayTake(caller, found)) refuse('没有权限修改此事项', 'event.forbidden')
  return found
}
export function mayTake(caller: Caller, { link, role }: { link: ContentRow; role: Role }) {
  // whoever leads the event leads all that stands in it
  if (role === Role.owner) return true
  if (role < (link.creator === caller.user.idCode ? Role.member : Role.executor)) return false
  const held = eventsIn(caller.server, link).map(({ idCode }) => idCode)
  return eventRows(caller.server, held).every(event => roleIn(caller, event) >= Role.executor)
}

export const linkDetail = (caller: Caller, object?: { idCode?: string }) => {
  const { link, role } = linkFor(caller, object)
  return toLinks(caller, [link], role)[0]!
}
