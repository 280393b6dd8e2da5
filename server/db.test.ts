import { cpSync, mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { Db } from './db'
import { holdFolder } from './holdFolder'

const [running, killed] = [1, 2].map(() => mkdtempSync(join(tmpdir(), 'vantrel-'))) as [string, string]
afterAll(() => [running, killed].forEach(folder => rmSync(folder, { recursive: true })))

test('a server killed while it writes finds its records as they were before', () => {
  const db = new Db(running)
  const fill = (note: string) => {
    for (let n = 0; n < 2000; n++) db.run('INSERT INTO notes VALUES (?, ?)', n, note.repeat(500))
  }
  db.run('CREATE TABLE notes (n INTEGER, note TEXT)')
  fill('a')
  // so little memory that unfinished work reaches the disk
  db.run('PRAGMA cache_size = 10')
  db.transaction(() => {
    db.run('DELETE FROM notes WHERE n % 2')
    fill('b')
    cpSync(running, killed, { recursive: true })
  })
  db.close()

  const after = new Db(killed)
  expect(after.get('PRAGMA integrity_check')).toEqual({ integrity_check: 'ok' })
  expect(after.get("SELECT count(*) AS rows, max(note LIKE 'b%') AS b FROM notes")).toEqual({ rows: 2000, b: 0 })
  after.close()
})

test('what was written leaves the log, whatever is read meanwhile', async () => {
  const db = new Db(running)
  for (let n = 0; n < 3000; n++) {
    db.get('SELECT * FROM notes')
    db.run('UPDATE notes SET note = ? WHERE n = ?', `${n}`.repeat(500), n % 2000)
    if (n % 100 === 0) await new Promise(next => setImmediate(next))
  }
  expect(statSync(join(running, 'team.db-wal')).size).toBeLessThan(20_000_000)
  db.close()
})

test('a part that failed takes the whole along, whoever caught it, and others hear only of what lasts', () => {
  const db = new Db(running)
  const told: string[] = []
  const note = (text: string) => {
    db.run('INSERT INTO notes VALUES (-1, ?)', text)
    db.onceSure(() => told.push(text))
  }
  const undone = (text: string) => () => {
    note(text)
    throw new Error(text)
  }
  const goesOn = () =>
    db.transaction(() => {
      note('before')
      expect(() => db.transaction(undone('inner'))).toThrow('inner')
    })
  expect(goesOn).toThrow('inner')
  db.transaction(() => {
    note('first')
    db.transaction(() => note('last'))
    expect(told).toEqual([])
  })
  expect(() => db.transaction(undone('outer'))).toThrow('outer')
  const kept = db.all<{ note: string }>('SELECT note FROM notes WHERE n = -1 ORDER BY rowid')
  expect([kept.map(row => row.note), told]).toEqual([
    ['first', 'last'],
    ['first', 'last'],
  ])
  db.close()
})

test('a data folder serves one server at a time', async () => {
  const release = await holdFolder(running)
  await expect(holdFolder(running)).rejects.toThrow('Another team server')
  await release()
  await (
    await holdFolder(running)
  )()
})

test('what failed once works the next time', () => {
  const db = new Db(running)
  db.run('CREATE TABLE names (name TEXT PRIMARY KEY)')
  const add = (name: string) => db.run('INSERT INTO names VALUES (?)', name)
  add('a')
  expect(() => add('a')).toThrow('UNIQUE')
  expect(add('b')).toBe(1)
  db.close()
})
