import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'

/** A feature is there by its file. Nothing may depend on which one loads first, since their names may change. */
const folder = import.meta.dirname
for (const file of readdirSync(folder, { encoding: 'utf8', recursive: true }).sort())
  if (file.endsWith('.ts') && !file.endsWith('.test.ts') && file !== 'index.ts')
    await import(/* @vite-ignore */ pathToFileURL(join(folder, file)).href)
