import { ContentClass, EventClass } from '../../src/model/eventClasses'
import * as codes from '../../src/model/eventCodes'
import { isClass } from '../../src/model/objects'
import type { ListItem } from '../../src/model/eventCodes'
import { answer, refuse, type Call } from '../answers'
import { eventFor, eventRow, Role, roleIn } from './eventsAccess'
import { eventReader } from './eventsDepths'
import { linkFor, openLinkFor } from './eventsLinks'
import { iso } from './eventsRecords'
import { setFinished, setTitle } from './eventsState'
import type { EventRow, ItemRow } from './eventsTables'
import { addEvent, addItem, removeItem, touch } from './eventsWrite'

type Caller = Pick<Call, 'server' | 'user'>
type Named = { idCode?: string } | undefined

/** A reference is an item too, and views that listen for items must hear it. */
const BASE: Record<string, string> = {
  [ContentClass.SubEventItemRefer]: ContentClass.SubEventItem,
  [ContentClass.CheckItemRefer]: ContentClass.CheckItem,
}

function toItems(caller: Caller, rows: ItemRow[]): ListItem[] {
  const { db } = caller.server
  const ids = JSON.stringify(rows.flatMap(({ event }) => event ?? []))
  const events = eventReader(caller).cards(
    db.all<EventRow>('SELECT * FROM events WHERE idCode IN (SELECT value FROM json_each(?))', ids),
  )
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
      ...(event && { event }),
    }
  })
}

/** A reference shows its event to those only who may see it where it lives. */
function isShown(caller: Caller, { event }: ItemRow, holder: string) {
  const row = eventRow(caller.server, event)
  return !row || row.parent === holder || roleIn(caller, row) > Role.none
}

/** The lines of a list in their order. */
export function itemsOf(caller: Caller, object: Named): codes.ItemList {
  const { link } = linkFor(caller, object)
  const rows = caller.server.db
    .all<ItemRow>('SELECT * FROM listItems WHERE list = ? ORDER BY position, rowid', link.content)
    .filter(row => isShown(caller, row, link.event))
  return { idCode: link.content, classCodes: [link.kind], items: toItems(caller, rows) }
}

function itemFor(caller: Caller, object: Named) {
  const item = caller.server.db.get<ItemRow>('SELECT * FROM listItems WHERE idCode = ?', object?.idCode ?? '')
  if (!item) refuse('此项不存在或已被删除', 'item.notFound')
  return { item, ...openLinkFor(caller, { idCode: item.list }) }
}

const oneItem = (caller: Caller, { idCode }: ItemRow) =>
  toItems(caller, caller.server.db.all<ItemRow>('SELECT * FROM listItems WHERE idCode = ?', idCode))[0]!

type NewItemCall = Call<{ title?: string; index?: number | null }>
const titleOf = ({ vars }: NewItemCall) => String(vars.title ?? '')

/** A new line with an event of its own below the list's event. */
const addEventItem = (kind: string, purpose: string) => (call: NewItemCall) => {
  const { server, user, vars } = call
  const { link, row } = openLinkFor(call, call.object)
  const title = titleOf(call)
  const item = server.db.transaction(() => {
    const event = addEvent(server, { purpose, title, parent: row, creator: user.idCode, tenant: row.tenant })
    touch(server, row, user.idCode)
    return addItem(server, {
      list: link.content,
      kind,
      creator: user.idCode,
      event: event.idCode,
      position: vars.index,
      newEditing: !title,
    })
  })
  return oneItem(call, item)
}

function deleteItem(call: Call) {
  const { item } = itemFor(call, call.object)
  // a reference goes alone; a task only with the right to change it
  const task = eventRow(call.server, item.event)
  if (task && !BASE[item.kind]) eventFor(call, task, Role.executor)
  call.server.db.transaction(() => removeItem(call.server, item))
}

function titleItem(call: Call<{ text: string }>) {
  const { item } = itemFor(call, call.object)
  if (item.event) setTitle(call, { idCode: item.event }, call.vars.text)
  return oneItem(call, item)
}

const place = ({ db }: Call['server'], item: ItemRow, list: string, index: number) => {
  const last =
    db.get<{ last: number | null }>('SELECT max(position) AS last FROM listItems WHERE list = ?', list)?.last ?? 0
  // callers send 9999 for "at the end", which several items could not share
  const position = list === item.list ? index : Math.min(index, last + 1)
  db.run('UPDATE listItems SET list = ?, position = ? WHERE idCode = ?', list, position, item.idCode)
}

function moveItem(call: Call<codes.ItemIndexVars>) {
  const { server, vars, user } = call
  const { item, row } = itemFor(call, vars.object ?? call.object)
  const index = Number(vars.index)
  if (!Number.isFinite(index)) refuse('顺序不正确')
  if (!vars.source) return place(server, item, item.list, index)

  const target = openLinkFor(call, vars.source)
  const moved = eventRow(server, item.event)
  for (let above: EventRow | undefined = target.row; moved && above; above = eventRow(server, above.parent))
    if (above.idCode === moved.idCode) refuse('不能移动到自身')
  server.db.transaction(() => {
    place(server, item, target.link.content, index)
    if (moved?.parent === row.idCode) {
      const root = target.row.root ?? target.row.idCode
      server.db.run('UPDATE events SET parent = ?, root = ? WHERE idCode = ?', target.row.idCode, root, moved.idCode)
    }
    touch(server, target.row, user.idCode)
  })
}

answer(codes.addSubEventItem, addEventItem(ContentClass.SubEventItem, EventClass.Task))
answer(codes.deleteSubEventItem, deleteItem)
answer(codes.setSubEventItemTitle, titleItem)
answer(codes.setSubEventItemIndex, moveItem)

answer(codes.addRequirement, addEventItem('kelbo.base.content.RequirementItem', EventClass.Simple))
answer(codes.deleteRequirement, deleteItem)
answer(codes.setRequirementTitle, call => void titleItem(call))
const finishItem = (finished: boolean) => (call: Call) => {
  const { item } = itemFor(call, call.object)
  setFinished(call, { idCode: item.event ?? '' }, finished)
}
answer(codes.finishRequirement, finishItem(true))
answer(codes.unfinishRequirement, finishItem(false))

answer(codes.addCheckItem, call => {
  const { server, user, vars } = call
  const { link, row } = openLinkFor(call, call.object)
  const title = titleOf(call)
  touch(server, row, user.idCode)
  const item = addItem(server, {
    list: link.content,
    kind: ContentClass.CheckItem,
    creator: user.idCode,
    title,
    position: vars.index,
    newEditing: !title,
  })
  return oneItem(call, item)
})
answer(codes.setCheckItem, call => {
  const { server, vars } = call
  const { item } = itemFor(call, call.object)
  if (vars.state !== undefined)
    server.db.run('UPDATE listItems SET finished = ? WHERE idCode = ?', Number(!!vars.state), item.idCode)
  if (vars.title !== undefined)
    server.db.run('UPDATE listItems SET title = ?, newEditing = 0 WHERE idCode = ?', String(vars.title), item.idCode)
  return oneItem(call, item)
})
answer(codes.deleteCheckItem, deleteItem)
answer(codes.setCheckItemIndex, moveItem as (call: Call<{ index: number }>) => void)
