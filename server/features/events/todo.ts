import { EventClass } from '@/model/eventClasses'
import { todoFinished, todoUnfinished, type AuxEvent } from '@/model/home'
import { getBeingId } from '@/model/objects'
import { answer, type Call } from '../../answers'
import { midnight } from '../../days'
import { column, tables } from '../../db'
import { countOf } from '../../paging'
import { IS_ONLY_A_DAY, IS_WORK } from './access'
import { classCodesOf, iso } from './records'
import type { EventRow } from './tables'

interface TodoRow extends EventRow {
  member: string
  rootTitle: string | null
  creatorName: string | null
}

/** Whoever carries a task out has it to do; without such a person its owner has. */
export const CARRIES = `(mine.executor = 1 OR (mine.owner = 1 AND NOT EXISTS
  (SELECT 1 FROM eventMembers AS other WHERE other.event = mine.event AND other.executor = 1)))`

/** Other events that somebody has put on his list. */
tables(`
  CREATE TABLE IF NOT EXISTS eventTodos (user TEXT NOT NULL, event TEXT NOT NULL, PRIMARY KEY (user, event)) WITHOUT ROWID;
`)
// done by him, while others may still be at it
column('eventTodos', 'done INTEGER NOT NULL DEFAULT 0')

const MINE = `SELECT events.*, mine.idCode AS member, (SELECT name FROM users WHERE idCode = events.creator) AS creatorName,
    (SELECT title FROM events AS top WHERE top.idCode = events.root) AS rootTitle
  FROM eventMembers AS mine JOIN events ON events.idCode = mine.event
  WHERE mine.user = ?1 AND ${IS_WORK}`
const CARRIED = `(events.purpose IN ('${EventClass.Task}', '${EventClass.Meeting}') AND ${CARRIES})`
const CHOSEN = 'SELECT done FROM eventTodos WHERE user = ?1 AND event = events.idCode'
const AMONG_CHOSEN = 'events.idCode IN (SELECT event FROM eventTodos WHERE user = ?1'
const TODO = `${MINE} AND (${CARRIED} OR ${AMONG_CHOSEN}))
  AND (events.finished OR ${AMONG_CHOSEN} AND done = 1)) = ?2`

/** Whether an event is among somebody's to-dos, by itself or because he has put it there; nothing for who isn't in it. */
export const todoOf = ({ db, user }: Pick<Call, 'db' | 'user'>, event: string) =>
  db.get<{ isOwn: number; done: number | null }>(
    `SELECT ${CARRIED} AS isOwn, (${CHOSEN}) AS done FROM eventMembers AS mine JOIN events ON events.idCode = mine.event
     WHERE mine.user = ?1 AND mine.event = ?2`,
    user.idCode,
    event,
  )

const toAux = (row: TodoRow, finished: number): AuxEvent => ({
  // the user's own record of the event is his membership, looked at from the event's side
  idCode: `${EventClass.Aux}@${getBeingId(row.member)}`,
  classCodes: [EventClass.Aux, finished ? EventClass.Finished : EventClass.Unfinished],
  title: row.title,
  creator: { idCode: row.creator, name: row.creatorName ?? '' },
  main: {
    idCode: row.idCode,
    classCodes: classCodesOf(row),
    title: row.title,
    ...(row.rootTitle !== null && { root: { title: row.rootTitle } }),
  },
  endTime: row.endTime ?? undefined,
  state: finished,
  createTime: iso(row.createTime),
})

export const OVERDUE = '已超期'
function groupOf({ endTime }: TodoRow): string {
  if (!endTime) return '未安排'
  if (endTime < iso(Date.now())) return OVERDUE
  return endTime < iso(midnight(1)) ? '今天' : '以后'
}

export const openTodos = ({ db, user }: Pick<Call, 'db' | 'user'>) =>
  db.all<TodoRow>(`${TODO} ORDER BY events.endTime IS NULL, events.endTime, events.createTime`, user.idCode, 0)

/** For whoever only counts them. */
export const todoCounts = ({ db, user }: Pick<Call, 'db' | 'user'>) =>
  db.get<{ open: number; late: number }>(
    `SELECT count(*) AS open, coalesce(sum(endTime < ?3), 0) AS late FROM (${TODO})`,
    user.idCode,
    0,
    iso(Date.now()),
  )!

answer(todoUnfinished, call => {
  const rows = openTodos(call)
  return ['已超期', '今天', '以后', '未安排']
    .map(title => ({ title, list: rows.filter(row => groupOf(row) === title).map(row => toAux(row, 0)) }))
    .filter(({ list }) => list.length)
})

answer(todoFinished, ({ db, user, vars }: Call<{ offset: number }>) =>
  db
    .all<TodoRow>(
      `${TODO} ORDER BY events.changedAt DESC, events.idCode LIMIT 10 OFFSET ?3`,
      user.idCode,
      1,
      countOf(vars.offset),
    )
    .map(row => toAux(row, 1)),
)

/** Whatever the user takes part in. Lines of a list that have no page of their own aren't events to him. */
export const ownEvents = ({ db, user }: Call, finished: 0 | 1, size = -1, from = 0) =>
  db
    .all<TodoRow>(
      `${MINE} AND events.finished = ?2 AND events.title <> '' AND events.purpose NOT IN ('${EventClass.Draft}', '${EventClass.Simple}')
         AND NOT ${IS_ONLY_A_DAY}
       ORDER BY events.changedAt DESC, events.idCode LIMIT ?3 OFFSET ?4`,
      user.idCode,
      finished,
      size,
      from,
    )
    .map(row => toAux(row, finished))
