import { createHash } from 'node:crypto'
import { ContentClass, EventClass, Visibility } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import type { Call } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { atOnce, resting } from '../../turns'
import { eventRow, moreOf, Role, settingsOf } from './access'
import { ownFile } from './copying'
import { itemsNow, itemsOf, ownWords } from './itemRecords'
import { detailsOf, lineOf } from './kinds'
import { linksOf } from './links'
import { TERMS } from './locks'
import type { ContentRow, EventRow } from './tables'
import { addContent, addEvent, saveMore } from './write'

const HAS_TERMS = `SELECT 1 FROM contentLinks WHERE event = ? AND kind IN ('${TERMS.join("', '")}')`
const linesIn = (caller: Pick<Call, 'server' | 'user'>, list?: { idCode?: string }) =>
  itemsOf(caller, list)
    .items.map(({ title }) => title)
    .join('；')
function withTerms<Holder extends { event?: DEvent }>(caller: Pick<Call, 'server' | 'user'>, holder: Holder): Holder {
  const row = eventRow(caller.server, holder.event?.idCode)
  if (!row) return holder
  // most lines have none, and there may be thousands
  const links = caller.server.db.get(HAS_TERMS, row.idCode) ? linksOf(caller, row, Role.reader) : []
  const contentLinks = links
    .filter(({ contentClassCode = '', isPrivate }) => TERMS.includes(contentClassCode) && !isPrivate)
    .map(({ idCode, contentClassCode, title, content }) => ({
      idCode,
      contentClassCode,
      title,
      content: { idCode: content!.idCode, remark: content!.remark ?? linesIn(caller, content) },
    }))
  return { ...holder, event: { ...holder.event!, contentLinks } }
}

type Caller = Pick<Call, 'server' | 'user'>

/** A content as it was, in JSON. */
export interface Frozen {
  kind: string
  title: string
  frozen: string
}

const fieldsOf = ({ title, icon, startTime, endTime, finished }: EventRow) => ({
  title,
  icon,
  startTime,
  endTime,
  finished: !!finished,
})
function textsOf(event: EventRow) {
  const { text, attachments, links, tags } = moreOf(event)
  return { text, attachments: attachments?.map(ownFile), links, tags }
}

/**
 * The contents as they are now. Everybody who sees the event sees its snapshots, so private ones stay out, and so does
 * what is only referred to. What the snapshot is made for may stay out too: it goes on changing.
 */
function* contentsNow(caller: Caller, event: EventRow, except?: string): Generator<void, Frozen[]> {
  const { allowEnterChildren } = settingsOf(caller.server, event)
  const livesHere = (shown?: DEvent) => !shown || shown.parent?.idCode === event.idCode
  // where visitors may not enter the tasks, its readers find no more than their rows
  const kept = <Holder extends { event?: DEvent }>(holder: Holder): Holder =>
    holder.event && !allowEnterChildren
      ? { ...holder, event: { ...holder.event, content: undefined, _thumbnails: [] } }
      : withTerms(caller, holder)
  // whoever sees the event reads it, so it tells no more than a visitor finds there
  const visitor = { ...caller, roles: new Map([[event.idCode, Role.reader]]) }
  const shown = linksOf(visitor, event, Role.reader)
    .filter(({ isPrivate }) => isPrivate === Visibility.Public)
    .filter(({ content }) => content?.idCode !== except && livesHere(content?.event as DEvent | undefined))
  const contents: Frozen[] = []
  for (const { content, contentClassCode: kind = '', title = '' } of shown) {
    const { items } = yield* itemsNow(caller, content)
    const lines: string[] = []
    for (const item of items) {
      const line = livesHere(item.event) ? item : ownWords(caller, item)
      if (line) lines.push(JSON.stringify(kept(lineOf(kind, line, visitor))))
      yield
    }
    const own = { ...kept(content as { event?: DEvent }), ...detailsOf(kind, content!, visitor) }
    const text = JSON.stringify(own)
    // together they may be too long to be written at once
    const data = items.length ? `${text.slice(0, -1)},"items":[${lines.join()}]}` : text
    contents.push({ kind, title, frozen: `{"data":${data}}` })
  }
  return contents
}

const TRIES = 3
/**
 * The contents for a snapshot, read while others have their answers. Whoever writes meanwhile has them read again. Of an
 * event in which somebody always does, each line is as it was when its turn came.
 */
export async function readContents(caller: Caller, object: EventRow, except?: string) {
  const { server } = caller
  const stateOf = () => eventRow(server, object.idCode)
  for (let tries = 1; ; tries++) {
    const event = stateOf() ?? object
    const contents = await resting(contentsNow(caller, event, except))
    if (tries === TRIES || stateOf()?.changedAt === event.changedAt) return contents
  }
}

export const contentsAtOnce = (...asked: Parameters<typeof contentsNow>) => atOnce(contentsNow(...asked))

const addContents = ({ server, user }: Caller, snapshot: string, contents: Frozen[]) =>
  contents.forEach(content => addContent(server, { ...content, event: snapshot, creator: user.idCode }))

/** As answers and notices name a snapshot. */
export const snapshotRecord = (idCode: string) => ({ idCode, classCodes: [EventClass.Event, EventClass.Snapshot] })

/** Keeps an event as it is now, with the contents that were read for it. */
export function takeSnapshot(caller: Caller, event: EventRow, contents = contentsAtOnce(caller, event)): EventRow {
  const { server, user } = caller
  return server.db.transaction(() => {
    const snapshot = addEvent(server, {
      ...fieldsOf(event),
      purpose: EventClass.Snapshot,
      tenant: event.tenant,
      creator: user.idCode,
      more: { ...textsOf(event), source: event.idCode },
    })
    addContents(caller, snapshot.idCode, contents)
    return snapshot
  })
}

const IS_FROZEN = `event = ? AND content LIKE '${ContentClass.SnapshotContent}@%'`

/** Brings a snapshot up to its event. What isn't frozen in it, such as a request, stays. */
export function renewSnapshot(caller: Caller, snapshot: EventRow, event: EventRow, contents: Frozen[]) {
  const { db } = caller.server
  const { idCode } = snapshot
  const { title, icon, startTime, endTime, finished } = fieldsOf(event)
  db.transaction(() => {
    db.run(
      'UPDATE events SET title = ?, icon = ?, startTime = ?, endTime = ?, finished = ? WHERE idCode = ?',
      title,
      icon,
      startTime,
      endTime,
      finished,
      idCode,
    )
    saveMore(caller.server, idCode, { ...moreOf(snapshot), ...textsOf(event) })
    db.run(`DELETE FROM contentLinks WHERE ${IS_FROZEN}`, idCode)
    addContents(caller, idCode, contents)
  })
}

/** What people do in an event without changing what it says: they work, answer and vote, and time goes by. */
const passing = new Set([
  ...['_commentCount', '_itemCount', '_memberCount', 'lastModifyTime', 'lastModifyUser', 'avatar', 'tenant', 'root'],
  'auxes',
  ...['classCodes', 'state', 'finished', '_finishedChildren', '_mayFinish', '_settings', '_owner', '_executor'],
  ...['voteState', 'voteCount', 'records', 'hidesResult', 'currAmount', 'progress'],
])

/** The same for two snapshots that say the same. */
export function digestOf(server: TeamServer, snapshot: EventRow, isLeftOut: (kind: string) => boolean) {
  const { text, attachments = [], links, tags } = moreOf(snapshot)
  const files = attachments.map(file => ({ ...file, idCode: undefined }))
  const contents = server.db
    .all<ContentRow>(`SELECT * FROM contentLinks WHERE ${IS_FROZEN} ORDER BY position`, snapshot.idCode)
    .filter(({ kind }) => !isLeftOut(kind))
    .map(({ kind, title, data }) => [kind, title, JSON.parse(data) as object])
  const said = JSON.stringify(
    [fieldsOf(snapshot), text, files, links, tags, contents],
    function (this: object, name, value: unknown) {
      // a check list sums up its ticks, and a workload lists its reports; what money is made of is no such list
      const isSum = name === 'remark' && isClass(this, ContentClass.CheckList)
      const isReported = name === 'details' && Array.isArray(value)
      return isSum || isReported || passing.has(name) ? undefined : value
    },
  )
  return createHash('sha256').update(said).digest('base64')
}
