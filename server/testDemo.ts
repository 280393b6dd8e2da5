import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createServer } from '.'
import { dayOf } from './days'

async function makeDemo() {
  const dataDir = mkdtempSync(join(tmpdir(), 'vantrel-demo-'))
  const { close } = await createServer({ dataDir, dist: dataDir })
  await close()
  const records = readFileSync(join(dataDir, 'team.db'))
  rmSync(dataDir, { recursive: true })
  return records
}

const made = new Map<string, ReturnType<typeof makeDemo>>()

/** A data folder as a new server fills it, which takes a hundred times as long as a copy. Its dates are those of today. */
export async function writeDemoTeam(dataDir: string) {
  const today = dayOf(Date.now())
  if (!made.has(today)) made.set(today, makeDemo())
  const records = await made.get(today)!
  mkdirSync(dataDir, { recursive: true })
  writeFileSync(join(dataDir, 'team.db'), records)
}
