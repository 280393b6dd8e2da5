import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { GroupSovf } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import type { UserRecord } from '@/model/objects'
import type { MenuCall } from '../menus'

const features = import.meta.glob(['./**/*.ts', '!./**/*.test.ts', '!./index.ts'])

/** What a new server offers on a project to its maker, when its features load in this order. */
async function offeredAfter(names: string[]) {
  vi.resetModules()
  for (const name of names) await features[name]!()
  const { createServer } = await import('..')
  const { menuOf } = await import('../menus')
  const { shownKinds } = await import('./events/kinds')
  const dataDir = mkdtempSync(join(tmpdir(), 'vantrel-'))
  const { server, close } = await createServer({ dataDir, dist: dataDir })
  const { db } = server
  const project = db.get<{ idCode: string; creator: string }>(
    'SELECT * FROM events WHERE purpose = ? ORDER BY idCode',
    EventClass.Project,
  )!
  const user = db.get<UserRecord>('SELECT * FROM users WHERE idCode = ?', project.creator)!
  const namesIn = (group: string) =>
    menuOf({ server, db, user, object: project, group, tag: EventClass.Event, view: {} } as unknown as MenuCall).map(
      ({ name }) => name,
    )
  const offered = { menu: namesIn(GroupSovf.menu), tools: namesIn('cmd.content'), kinds: shownKinds() }
  await close()
  rmSync(dataDir, { recursive: true })
  return offered
}

test('whichever feature loads first, a server starts and its menus read the same', async () => {
  const names = Object.keys(features)
  const offered = await offeredAfter(names)
  expect(offered.tools.length).toBeGreaterThan(10)
  expect(await offeredAfter(names.reverse())).toEqual(offered)
})
