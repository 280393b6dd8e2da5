import { ContentClass, EventClass } from '@/model/eventClasses'
import type { ItemList, ListItem } from '@/model/eventCodes'
import { isClass } from '@/model/objects'
import { refuse, type Call } from '../../answers'
import { breaks } from '../../turns'
import { commentCount } from '../contents/commentRecords'
import { eventRow, eventRows, Role, roleIn } from './access'
import { eventReader } from './depths'
import { linkFor, openLinkFor } from './links'
import { iso } from './records'
import type { ContentRow, ItemRow } from './tables'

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
      state: event ? Number(isClass(event, EventClass.Finished)) : row.finished,
      newEditing: !!row.newEditing,
      source: { idCode: row.list },
      creator: { idCode: row.creator },
      createTime: iso(row.createTime),
      ...(event ? { event } : { _commentCount: commentCount(caller, row.idCode) }),
    }
  })
}

/** A reference shows its event to those only who may see it where it lives. */
function isShown(caller: Caller, { event }: ItemRow, holder: string) {
  const row = eventRow(caller.server, event)
  return !row || row.parent === holder || roleIn(caller, row) > Role.none
}

const linesOf = ({ server }: Caller, { content }: ContentRow) =>
  server.db.all<ItemRow>('SELECT * FROM listItems WHERE list = ? ORDER BY position, rowid', content)

function shownOf(caller: Caller, rows: ItemRow[], holder: string) {
  eventsIn(caller, rows)
  return toItems(
    caller,
    rows.filter(row => isShown(caller, row, holder)),
  )
}

/** The lines of a list in their order. */
export function itemsOf(caller: Caller, object: Named): ItemList {
  const { link } = linkFor(caller, object)
  return {
    idCode: link.content,
    classCodes: [link.kind],
    items: shownOf(caller, linesOf(caller, link), link.event),
  }
}

const PART = 100

/** The same for a page that shows thousands, while others have their answers in between. */
export async function itemsInParts(caller: Caller, object: Named): Promise<ItemList> {
  const { link } = linkFor(caller, object)
  const [pause, lines, items] = [breaks(), linesOf(caller, link), [] as ListItem[]]
  for (let from = 0; from < lines.length; from += PART) {
    await pause()
    items.push(...shownOf(caller, lines.slice(from, from + PART), link.event))
  }
  return { idCode: link.content, classCodes: [link.kind], items }
}

/** A line that the caller may change. */
export function itemFor(caller: Caller, object: Named) {
  const item = caller.server.db.get<ItemRow>('SELECT * FROM listItems WHERE idCode = ?', object?.idCode ?? '')
  if (!item) refuse('此项不存在或已被删除', 'item.notFound')
  return { item, ...openLinkFor(caller, { idCode: item.list }) }
}

export const oneItem = (caller: Caller, { idCode }: ItemRow) =>
  toItems(caller, caller.server.db.all<ItemRow>('SELECT * FROM listItems WHERE idCode = ?', idCode))[0]!
