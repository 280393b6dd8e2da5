import { ContentClass } from '@/model/eventClasses'
import { ITEM_NOT_FOUND, type ItemList, type ListItem } from '@/model/eventCodes'
import { isOver } from '@/model/events'
import { isClass } from '@/model/objects'
import { refuse, type Call } from '../../answers'
import { atOnce, resting } from '../../turns'
import { commentCount } from '../contents/commentRecords'
import { eventRow, eventRows, Role, roleIn } from './access'
import { eventReader } from './eventReader'
import { linkFor, openLinkFor } from './links'
import { iso } from './records'
import { isReference, type ContentRow, type ItemRow } from './tables'

type Caller = Pick<Call, 'server' | 'user'>
type Named = { idCode?: string } | undefined

/** A reference is an item too, and views that listen for items must hear it. */
const BASE: Record<string, string> = {
  [ContentClass.SubEventItemRefer]: ContentClass.SubEventItem,
  [ContentClass.CheckItemRefer]: ContentClass.CheckItem,
}

const eventsIn = ({ server }: Caller, rows: ItemRow[]) =>
  eventRows(
    server,
    rows.flatMap(({ event }) => event ?? []),
  )

function toItems(caller: Caller, rows: ItemRow[]): ListItem[] {
  const events = eventReader(caller).cards(eventsIn(caller, rows))
  return rows.map(row => {
    const event = row.event ? events.get(row.event) : undefined
    return {
      ...(JSON.parse(row.data) as object),
      idCode: row.idCode,
      classCodes: [...(BASE[row.kind] ? [BASE[row.kind]!] : []), row.kind],
      title: event?.title ?? row.title,
      index: row.position,
      state: event ? Number(isOver(event)) : row.finished,
      newEditing: !!row.newEditing,
      source: { idCode: row.list },
      creator: { idCode: row.creator },
      createTime: iso(row.createTime),
      ...(event ? { event } : { _commentCount: commentCount(caller, row.idCode) }),
    }
  })
}

/**
 * A reference shows its event to those only who may see it where it lives. The lines of a check list stay for all of its
 * readers: they are its own words, and count for its progress. They are still written and ticked over there.
 */
function seenLine(caller: Caller, line: ItemRow, holder: string): ItemRow[] {
  const event = eventRow(caller.server, line.event)
  const livesHere = event?.parent === holder && !isReference(line)
  if (!event || livesHere || roleIn(caller, event) > Role.none) return [line]
  if (line.kind !== ContentClass.CheckItemRefer) return []
  return [{ ...line, event: null, finished: event.finished }]
}

/** What a line says to somebody who can't see what it refers to, if it says anything of its own. */
export function ownWords({ server }: Caller, item: ListItem): ListItem | undefined {
  if (!isClass(item, ContentClass.CheckItemRefer)) return undefined
  const { title } = server.db.get<ItemRow>('SELECT title FROM listItems WHERE idCode = ?', item.idCode) ?? item
  return { ...item, title, event: undefined }
}

const linesOf = ({ server }: Caller, { content }: ContentRow) =>
  server.db.all<ItemRow>('SELECT * FROM listItems WHERE list = ? ORDER BY position, rowid', content)

function shownOf(caller: Caller, rows: ItemRow[], holder: string) {
  eventsIn(caller, rows)
  return toItems(
    caller,
    rows.flatMap(row => seenLine(caller, row, holder)),
  )
}

const PART = 100

/** The lines of a list in their order. There may be thousands, so they are read a part at a time. */
export function* itemsNow(caller: Caller, object: Named): Generator<void, ItemList> {
  const { link } = linkFor(caller, object)
  const [lines, items] = [linesOf(caller, link), [] as ListItem[]]
  for (let from = 0; from < lines.length; from += PART) {
    if (from) yield
    items.push(...shownOf(caller, lines.slice(from, from + PART), link.event))
  }
  return { idCode: link.content, classCodes: [link.kind], items }
}

export const itemsOf = (...asked: Parameters<typeof itemsNow>) => atOnce(itemsNow(...asked))
/** The same for a page that shows thousands, while others have their answers in between. */
export const itemsInParts = (...asked: Parameters<typeof itemsNow>) => resting(itemsNow(...asked))

/** A line that the caller may change. A task may have left its list, and whoever names it too is told so. */
export function itemFor(caller: Caller, object: Named & { event?: Named }) {
  const item = caller.server.db.get<ItemRow>('SELECT * FROM listItems WHERE idCode = ?', object?.idCode ?? '')
  if (!item && eventRow(caller.server, object?.event?.idCode)) refuse('此任务已被他人移到别处', 'item.moved')
  if (!item) refuse('此项不存在或已被删除', ITEM_NOT_FOUND)
  return { item, ...openLinkFor(caller, { idCode: item.list }) }
}

/** A line as its list shows it to the caller. */
export function oneItem(caller: Caller, { idCode }: ItemRow) {
  const line = caller.server.db.get<ItemRow>('SELECT * FROM listItems WHERE idCode = ?', idCode)!
  const [item] = shownOf(caller, [line], linkFor(caller, { idCode: line.list }).link.event)
  return item ?? refuse('此项不存在或已被删除', ITEM_NOT_FOUND)
}
