// @vitest-environment jsdom
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const code = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter(file => /\.(ts|vue)$/.test(file) && !file.endsWith('.test.ts'))
  .map(file => readFileSync(`src/${file}`, 'utf8'))
  .join('\n')
const modules = import.meta.glob<object>(['./*/actions.ts', './*/promised.ts'])
const namesIn = async (file: string) => Object.keys((await modules[file]?.()) ?? {})

test('whoever wonders who runs an action finds its name in the code, or among those promised to the service', async () => {
  const lost: string[] = []
  const calledHere: string[] = []
  for (const app of readdirSync('src/apps')) {
    const promised = await namesIn(`./${app}/promised.ts`)
    for (const name of await namesIn(`./${app}/actions.ts`)) {
      const path = `apps/${app}/${name}`
      if (promised.includes(name)) {
        if (code.includes(`'${path}'`)) calledHere.push(path)
      } else if (!code.includes(`'${path}'`) && !code.includes(`'${name}'`)) lost.push(path)
    }
  }
  expect({ lost, calledHere }).toEqual({ lost: [], calledHere: [] })
})
