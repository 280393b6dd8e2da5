import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Db } from './db'
import type { TeamServer } from './teamServer'

const older = readFileSync(join(import.meta.dirname, 'olderFolder.sql'), 'utf8')

let folder: string
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'vantrel-'))))
afterEach(() => rmSync(folder, { recursive: true }))

/** Each pair is a text and what stands in its place. */
function changed(sql: string, ...changes: [string, string][]) {
  for (const [from, to] of changes) {
    expect(sql).toContain(from)
    sql = sql.replace(from, to)
  }
  return sql
}

function fill(sql: string) {
  const db = new Db(folder)
  db.exec(sql)
  db.close()
}

const schemaOf = (db: Db) => db.all<{ name: string; sql: string }>('SELECT name, sql FROM sqlite_schema ORDER BY name')

type Upgrades = typeof import('./upgrades')

/** A start of a server that declares this. */
async function start<Result>(declared: string, look: (db: Db) => Result, declare = (_upgrades: Upgrades) => {}) {
  vi.resetModules()
  const [records, upgrades] = await Promise.all([import('./db'), import('./upgrades')])
  records.tables(declared)
  declare(upgrades)
  const db = new records.Db(folder)
  try {
    upgrades.upgrade({ db } as TeamServer)
    return look(db)
  } finally {
    db.close()
  }
}

test('a folder of an older version becomes what a new one is, and keeps its records', async () => {
  const { createServer } = await import('.')
  const columns = `SELECT part.name, part.type, group_concat(info.name) AS columns
    FROM sqlite_schema AS part, pragma_table_info(part.name) AS info GROUP BY part.name ORDER BY part.name`
  const open = async <Result>(dataDir: string, look: (db: Db) => Result) => {
    const { server, close } = await createServer({ dataDir, dist: dataDir })
    try {
      return look(server.db)
    } finally {
      await close()
    }
  }
  const texts = (db: Db) => db.all('SELECT idCode, textAt, textBy FROM events ORDER BY idCode')
  const fresh = await open(join(folder, 'new'), db => db.all(columns))

  fill(older)
  expect(await open(folder, db => [db.all(columns), texts(db)])).toEqual([
    fresh,
    [
      { idCode: 'event@2', textAt: null, textBy: null },
      { idCode: 'event@3', textAt: null, textBy: null },
    ],
  ])

  rmSync(join(folder, 'team.db'))
  // from before it was noted who wrote a text, when columns had come in another order
  fill(changed(older, [', stoppedRule TEXT, textAt INTEGER, textBy TEXT', '']))
  const filled = [
    { idCode: 'event@2', textAt: 1000, textBy: 'user@1' },
    { idCode: 'event@3', textAt: 4000, textBy: 'user@2' },
  ]
  expect(await open(folder, db => [db.all(columns), texts(db)])).toEqual([fresh, filled])
})

const COLUMN = 'interval INTEGER NOT NULL DEFAULT 0,\n    UNIQUE (user, event, link)'

test('what is declared another way is changed in one start', async () => {
  fill(older)
  const declared = changed(
    older,
    [COLUMN, "colour TEXT NOT NULL DEFAULT 'a, (b', -- as it is shown, in red\n interval INTEGER NOT NULL DEFAULT 0"],
    ['schedules_by_event ON schedules (event)', 'schedules_by_event ON schedules (event, user)'],
    ['DELETE FROM schedules WHERE link = OLD.idCode', 'DELETE FROM schedules WHERE link = OLD.content'],
    ['CREATE TRIGGER eventAcls_end', 'CREATE TRIGGER eventAcls_finish'],
    ['content TEXT NOT NULL, state TEXT, preMessage', "content TEXT NOT NULL DEFAULT '', state TEXT, preMessage"],
    ['tenant TEXT NOT NULL,\n    creator', "tenant TEXT NOT NULL DEFAULT '',\n    creator"],
  )
  const ran: string[] = []
  const declare = ({ once, whenAdded }: Upgrades) => {
    once('mended', ({ db }) => {
      ran.push('mended')
      db.run("UPDATE schedules SET title = title || colour || '!'")
    })
    whenAdded('schedules.colour', ({ db }) => {
      ran.push('colour')
      db.run('UPDATE schedules SET colour = user')
    })
    whenAdded('schedules.title', () => ran.push('title'))
  }
  const look = (db: Db) => {
    db.run(
      "INSERT INTO schedules (idCode, user, event, title) SELECT hex(randomblob(9)), user, event, '' FROM schedules",
    )
    db.run("INSERT INTO messages (idCode, topic, creator, createTime) VALUES (hex(randomblob(9)), '', '', 0)")
    return {
      first: db.get("SELECT title, colour FROM schedules WHERE idCode = 'schedule@1'"),
      numbers: db.all<{ idx: number }>('SELECT idx FROM messages ORDER BY idx').map(({ idx }) => idx),
      places: db.all('SELECT rowid AS place, idCode FROM events ORDER BY rowid'),
      schema: schemaOf(db),
    }
  }
  const found = await start(declared, look, declare)
  expect(found).toMatchObject({
    first: { title: '归档user@1!', colour: 'user@1' },
    numbers: [1, 3],
    places: [
      { place: 2, idCode: 'event@2' },
      { place: 3, idCode: 'event@3' },
    ],
  })
  const textOf = (name: string) => found.schema.find(part => part.name === name)?.sql
  expect(textOf('schedules_by_event')).toContain('(event, user)')
  expect(textOf('schedules_go')).toContain('OLD.content')
  expect([textOf('eventAcls_end'), textOf('eventAcls_finish')]).toEqual([undefined, expect.any(String)])

  const again = await start(declared, look, declare)
  expect(again).toMatchObject({ first: found.first, schema: found.schema })
  expect(ran).toEqual(['colour', 'mended'])
})

test('a new folder needs no upgrade, then or later', async () => {
  const work = vi.fn()
  const declare = ({ once, whenAdded }: Upgrades) => {
    once('mended', work)
    whenAdded('schedules', work)
  }
  for (let starts = 0; starts < 2; starts++) await start(older.split('INSERT INTO users')[0]!, () => {}, declare)
  expect(work).not.toHaveBeenCalled()
})

test('what would fill a column that nobody declares ends the start', async () => {
  const declare = ({ whenAdded }: Upgrades) => whenAdded('schedules.color', () => {})
  await expect(start(older, () => {}, declare)).rejects.toThrow('schedules.color')
})

test.each([
  [
    'one without a default',
    COLUMN.replace('UNIQUE', 'colour TEXT NOT NULL, UNIQUE'),
    "schedules.colour can't be added",
  ],
  ['one that is unique', COLUMN.replace('UNIQUE', 'colour TEXT UNIQUE, UNIQUE'), "schedules.colour can't be added"],
  ['one that is gone', 'UNIQUE (user, event, link)', 'schedules.interval'],
  ['what its rows break', COLUMN.replace('UNIQUE', "CHECK (title = ''), UNIQUE"), "schedules can't be made anew"],
])('%s ends the start, which leaves the folder as it was', async (_what, definition, message) => {
  fill(older)
  const declared = changed(older, [COLUMN, definition]).replace(/^INSERT INTO schedules .*$/m, '')
  const more = changed(declared, ['CREATE TABLE users', 'CREATE TABLE another (one TEXT);\nCREATE TABLE users'])
  await expect(start(more, () => {})).rejects.toThrow(message)
  const db = new Db(folder)
  expect(schemaOf(db).map(({ name }) => name)).not.toContain('another')
  db.close()
  await start(older, () => {})
})

test('an upgrade that failed is tried again with all that belongs to it', async () => {
  fill(older)
  const declared = changed(older, [COLUMN, COLUMN.replace('UNIQUE', 'colour TEXT, UNIQUE')])
  const work = vi.fn().mockImplementationOnce(() => {
    throw new Error('killed')
  })
  const declare = ({ once, whenAdded }: Upgrades) => {
    whenAdded('schedules.colour', ({ db }) => db.run("UPDATE schedules SET colour = coalesce(colour, '') || 'red'"))
    once('mended', work)
  }
  await expect(start(declared, () => {}, declare)).rejects.toThrow('killed')
  expect(await start(declared, db => db.all('SELECT colour FROM schedules'), declare)).toEqual([{ colour: 'red' }])
  expect(work).toHaveBeenCalledTimes(2)
})
