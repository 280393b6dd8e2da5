import { ATTACHMENT, ATTACHMENT_LOCKED, ContentClass, EventClass } from '@/model/eventClasses'
import type { Attachment } from '@/model/events'
import { isClass, newIdCode } from '@/model/objects'
import { Most } from '@/model/sizes'
import { refuse } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { eventRow, eventRows, Role, roleIn } from './access'
import { growing } from './growing'
import { holds, moveContent, purposeBelow } from './places'
import { isReference, type ContentRow, type EventMore, type EventRow, type ItemRow } from './tables'
import { addContent, addEvent, addItem, type NewEvent } from './write'

interface Copying {
  /** who makes the copy, and owns the events in it */
  creator: string
  /** what has to wait until the copy stands in its place */
  atEnd: (() => void)[]
  /** nothing is done yet in the copy of a template */
  afresh?: boolean
  /** it becomes a template itself */
  isTemplate?: boolean
  /** only what was planned comes along: no dates, no results and nothing that people answered */
  blank?: boolean
  /** the lines that come along; all of them when absent */
  lines?: string[]
  /** whether he may look into an event; without it he may look into all of them */
  reads?(event: EventRow): boolean
}

const refuseMany = () => refuse(`一次最多复制${Most.copies}项`, 'tooMany')

const COUNT = `WITH RECURSIVE tree (id) AS (
    SELECT value FROM json_each(?1) UNION SELECT idCode FROM events JOIN tree ON parent = id)
  SELECT count(*) AS count FROM (SELECT 1 FROM tree LIMIT ?2)`

/** Says so before much has been copied for nothing. */
export function refuseCopies(server: TeamServer, events: Pick<EventRow, 'idCode'>[], target: EventRow) {
  if (events.some(({ idCode }) => holds(server, idCode, target))) refuse('不能复制到自身')
  const ids = JSON.stringify(events.map(({ idCode }) => idCode))
  if (server.db.get<{ count: number }>(COUNT, ids, Most.copies + 1)!.count > Most.copies) refuseMany()
}

/** Somebody who makes a copy gets no more of it than he sees himself, and doesn't fill the server with it. */
export function copyingBy({ server, user }: { server: TeamServer; user: { idCode: string } }): Copying {
  // a copy changes nobody's rights on what is copied
  const caller = { server, user, roles: new Map<string, Role>() }
  let copied = 0
  return {
    creator: user.idCode,
    atEnd: [],
    reads(event) {
      if (++copied > Most.copies) refuseMany()
      return roleIn(caller, event) > Role.none
    },
  }
}

/** Of a template everything comes along, also what its reader couldn't open there. */
export const copyAll = (creator: string): Copying => ({ creator, afresh: true, atEnd: [] })

/** A copied file is a file of its own, since each is renamed where it lies. */
export const ownFile = (file: Attachment): Attachment => ({ ...file, idCode: newIdCode(ATTACHMENT) })
/** Locked ones aren't given away. */
export const copiesOf = (files: Attachment[]) => files.filter(file => !isClass(file, ATTACHMENT_LOCKED)).map(ownFile)

export const withOwnFiles = <Holder extends { attachments?: Attachment[] }>(holder: Holder): Holder =>
  holder.attachments ? { ...holder, attachments: copiesOf(holder.attachments) } : holder

const dataOf = (data: string) => withOwnFiles(JSON.parse(data) as { attachments?: Attachment[] })

const HANDED_IN: string[] = [ContentClass.Result]
function planned({ kind, data }: Pick<ContentRow, 'kind' | 'data'>): Record<string, unknown> {
  if (HANDED_IN.includes(kind)) return {}
  const all: Record<string, unknown> = { ...dataOf(data) }
  for (const field of ['startTime', 'endTime', 'fieldsInfo', 'lastModifyTime', 'lastModifyUser']) delete all[field]
  return all
}

/**
 * Nobody applies for the same again by copying: what comes of it is a task like any other. Nor has anybody agreed on
 * a copy, so it isn't locked.
 */
function copiedFields({ purpose, more }: EventRow): Pick<NewEvent, 'purpose' | 'more'> {
  const all = dataOf(more) as EventMore
  const copied = { ...all, states: all.states?.filter(state => state !== EventClass.Locked) }
  if (purpose !== EventClass.FlowTask) return { purpose: purposeBelow(purpose), more: copied }
  const application = {
    serialNo: undefined,
    begunAt: undefined,
    begunIn: undefined,
    approvers: undefined,
    templateSettings: undefined,
  }
  return { purpose: EventClass.Task, more: { ...copied, ...application } }
}

/** What a content or a line shows may be deleted while others are copied. */
const isThere = (server: TeamServer, shown: string | null) => !shown || !!eventRow(server, shown)

/** A copy of an event with its contents, below another one. It can rest after each event in it. */
export function* eventCopy(
  server: TeamServer,
  event: EventRow,
  target: EventRow,
  copying: Copying,
): Generator<void, EventRow> {
  const { title, icon, startTime, endTime } = event
  const isRead = copying.reads?.(event) ?? true
  const copy = addEvent(server, {
    ...copiedFields(isRead ? event : { ...event, more: '{}' }),
    title,
    icon,
    parent: target,
    tenant: target.tenant,
    creator: copying.creator,
    isUnowned: copying.isTemplate,
    ...(copying.afresh ? {} : { startTime, endTime, finished: !!event.finished }),
  })
  yield
  for (const link of isRead ? contentsOf(server, event) : [])
    if (isThere(server, link.subEvent)) yield* contentCopy(server, link, copy, copying)
  return copy
}

/** A task that lives in the copied event is copied along; what lives elsewhere is referred to by the copy as well. */
function* taskCopy(server: TeamServer, idCode: string, from: string, target: EventRow, copying: Copying) {
  const task = eventRow(server, idCode)
  return task?.parent === from ? (yield* eventCopy(server, task, target, copying)).idCode : idCode
}

/** A task is copied where it stands. A line of the same event that refers to it goes on as a plain one. */
function ownLine(server: TeamServer, item: ItemRow, from: string): ItemRow {
  const task = isReference(item) ? eventRow(server, item.event) : undefined
  if (task?.parent !== from) return item
  const { title, finished } = task
  return { ...item, kind: item.kind.replace(/Refer$/, ''), event: null, title, finished }
}

const READ_AT_ONCE = 100

type Copied = (server: TeamServer, from: string, to: string) => void
const furtherCopies = new Map<string, Copied>()
/** What a kind of content keeps in tables of its own stays behind, unless it is copied here. */
export const whenCopied = (kind: string, copy: Copied) => void furtherCopies.set(kind, copy)

/** Puts a copy of one content, with the lines in it, at the end of another event. */
function* contentCopy(
  server: TeamServer,
  link: ContentRow,
  target: EventRow,
  copying: Copying,
): Generator<void, ContentRow> {
  const { lines, ...below } = copying
  const { creator, afresh } = below
  const task = (idCode: string) => taskCopy(server, idCode, link.event, target, below)
  const copy = addContent(server, {
    event: target.idCode,
    kind: link.kind,
    title: link.title,
    creator,
    subEvent: link.subEvent ? yield* task(link.subEvent) : undefined,
    data: below.blank ? planned(link) : dataOf(link.data),
  })
  const further = below.blank ? undefined : furtherCopies.get(link.kind)
  if (further) copying.atEnd.push(() => further(server, link.content, copy.content))
  const all = server.db.all<ItemRow>('SELECT * FROM listItems WHERE list = ? ORDER BY position', link.content)
  for (const [place, line] of all.entries()) {
    if (place % READ_AT_ONCE === 0)
      eventRows(
        server,
        all.slice(place, place + READ_AT_ONCE).flatMap(({ event }) => event ?? []),
      )
    if (lines && !lines.includes(line.idCode)) continue
    if (!isThere(server, line.event)) continue
    const item = ownLine(server, line, link.event)
    addItem(server, {
      list: copy.content,
      kind: item.kind,
      title: item.title,
      creator,
      event: item.event ? yield* task(item.event) : undefined,
      finished: !afresh && !!item.finished,
      data: below.blank ? planned(item) : dataOf(item.data),
    })
  }
  return copy
}

/** Copies contents, which `settle` then puts at the end of an event. */
export const copyContents = <Result>(
  server: TeamServer,
  links: ContentRow[],
  copying: Copying,
  settle: (putInto: (target: EventRow) => void) => Result,
) =>
  growing(
    server,
    place => links.map(link => contentCopy(server, link, place, copying)),
    copies =>
      settle(target => {
        for (const copy of copies) moveContent(server, copy, target)
        for (const end of copying.atEnd) end()
      }),
  )

/** What a copy of an event takes along. Private contents stay where they are. */
export const contentsOf = ({ db }: TeamServer, event: EventRow) =>
  db.all<ContentRow>('SELECT * FROM contentLinks WHERE event = ? AND isPrivate = 0 ORDER BY position', event.idCode)
