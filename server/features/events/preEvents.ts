import { setPreEvents } from '@/model/eventCodes'
import { END_START } from '@/model/moving'
import { newIdCode } from '@/model/objects'
import { answer, refuse } from '../../answers'
import { tables } from '../../db'
import { eventFor, eventRow, Role, roleIn } from './access'

/** Which event has to end before another one starts. */
tables(`
  CREATE TABLE IF NOT EXISTS preEvents (
    idCode TEXT PRIMARY KEY, linkType TEXT NOT NULL, pre TEXT NOT NULL, post TEXT NOT NULL, UNIQUE (pre, post)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS preEvents_by_post ON preEvents (post);
`)

const WAITS_FOR = `WITH RECURSIVE before (id) AS (SELECT ?1 UNION SELECT pre FROM preEvents JOIN before ON post = id)
  SELECT 1 FROM before WHERE id = ?2`

answer(setPreEvents, call => {
  const { db, vars } = call
  eventFor(call, call.object, Role.member)
  /** A colleague may have deleted a task since the page was opened, and the others still wait for each other. */
  const isThere = ({ idCode }: { idCode: string }) => {
    const row = eventRow(call.server, idCode)
    return !!row && roleIn(call, row) > Role.none
  }
  db.transaction(() => {
    for (const { idCode = '', post } of vars.bulkDel ?? []) {
      if (!isThere(post)) continue
      const { row } = eventFor(call, post, Role.member)
      db.run('DELETE FROM preEvents WHERE idCode = ? AND post = ?', idCode, row.idCode)
    }
    for (const { pre, post } of vars.bulkAdd ?? []) {
      if (!isThere(pre) || !isThere(post)) continue
      const [before, after] = [eventFor(call, pre).row, eventFor(call, post, Role.member).row]
      if (db.get(WAITS_FOR, before.idCode, after.idCode)) refuse('前置项不能互相等待')
      db.insert(
        'preEvents',
        { idCode: newIdCode(END_START), linkType: END_START, pre: before.idCode, post: after.idCode },
        'ignore',
      )
    }
  })
})
