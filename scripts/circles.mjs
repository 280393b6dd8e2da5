import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

const IMPORT = /^(?:import|export) (?!type\b)(?:[^;'"]*? from )?'([^']+)'/gm

/** The files that stand in circles of imports, and what closes them. Types and what loads later don't count. */
export function circles() {
  const files = ['src', 'server']
    .flatMap(folder => readdirSync(folder, { recursive: true }).map(name => join(folder, name)))
    .filter(name => /\.(ts|vue)$/.test(name))
  const known = new Set(files)
  const importsOf = file =>
    [...readFileSync(file, 'utf8').matchAll(IMPORT)].flatMap(([, name]) => {
      const path = name.startsWith('@/') ? join('src', name.slice(2)) : join(dirname(file), name)
      const target = [path, `${path}.ts`, join(path, 'index.ts')].find(one => known.has(one))
      return target ? [{ name, target }] : []
    })

  // what imports nothing more, or isn't imported, is in none
  let left = files.map(file => ({ file, imports: importsOf(file) }))
  for (let count = 0; count !== left.length;) {
    count = left.length
    const importing = new Set(left.map(({ file }) => file))
    const imported = new Set(left.flatMap(({ imports }) => imports.map(({ target }) => target)))
    left = left
      .map(({ file, imports }) => ({ file, imports: imports.filter(({ target }) => importing.has(target)) }))
      .filter(({ file, imports }) => imports.length && imported.has(file))
  }
  return left.map(({ file, imports }) => ({ file, names: imports.map(({ name }) => name) }))
}
