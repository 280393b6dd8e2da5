// @vitest-environment jsdom
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const codeOf = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(file => /\.(ts|vue)$/.test(file) && !file.endsWith('.test.ts'))
    .map(file => readFileSync(`${folder}/${file}`, 'utf8'))
    .join('\n')
const code = codeOf('src')
const modules = import.meta.glob<object>(['./*/actions.ts', './*/promised.ts'])
const namesIn = async (file: string) => Object.keys((await modules[file]?.()) ?? {})

test('whoever wonders who runs an action finds its name in the code, or among those promised to the service', async () => {
  const lost: string[] = []
  const calledHere: string[] = []
  for (const app of readdirSync('src/apps')) {
    if (app.includes('.')) continue
    const own = codeOf(`src/apps/${app}`)
    const imported = [...own.matchAll(/^import \{([^}]+)\} from '\./gm)].flatMap(([, names]) => names!.match(/\w+/g))
    const promised = await namesIn(`./${app}/promised.ts`)
    for (const name of await namesIn(`./${app}/actions.ts`)) {
      const path = `apps/${app}/${name}`
      const isNamed = code.includes(`'${path}'`)
      if (promised.includes(name)) {
        if (isNamed) calledHere.push(path)
        continue
      }
      const isCalled = imported.includes(name) || new RegExp(`(?<!function )\\b${name}\\(`).test(own)
      if (!isNamed && !isCalled && !code.includes(`'${name}'`)) lost.push(path)
    }
  }
  expect({ lost, calledHere }).toEqual({ lost: [], calledHere: [] })
})
