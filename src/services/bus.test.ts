import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { publish, subscribe, subscribeAll, unsubscribe } from './bus'

const EVENT = 'morvane.platform.event.DurationEvent'
const PROJECT = 'kelbo.base.purpose.Project'
const project = { idCode: `${EVENT}@1_2`, classCodes: [EVENT, PROJECT] }

let tokens: string[] = []
const heard: string[] = []
const listen = (name: string, tag?: string, classCode?: string) =>
  tokens.push(subscribe(tag, classCode, topic => heard.push(`${name}<${topic}`)))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  tokens.forEach(unsubscribe)
  tokens = []
  heard.length = 0
  vi.useRealTimers()
})

test('an object is announced once for each class, to its topic first and to everybody last', async () => {
  listen('all', '*')
  listen('tag', 'detail')
  listen('projects', 'detail', PROJECT)
  listen('any tag', '', PROJECT)
  await publish('detail', project)
  expect(heard).toEqual([])
  vi.runAllTimers()
  expect(heard).toEqual([
    `tag<detail.${EVENT}`,
    `all<detail.${EVENT}`,
    `projects<detail.${PROJECT}`,
    `tag<detail.${PROJECT}`,
    `all<detail.${PROJECT}`,
  ])
})

test.each([
  ['a plain record on its tag alone', 'afterLogin', {}, ['login<afterLogin', 'all<afterLogin']],
  [
    'an object without class codes by the class of its id',
    '',
    { idCode: `${EVENT}@1_2` },
    [`events<*.${EVENT}`, `all<*.${EVENT}`],
  ],
  ['an object with no class at all on no topic', 'afterLogin', { idCode: 'x@1_2', classCodes: [] }, []],
])('publishes %s', async (_what, tag, data, expected) => {
  tokens.push(subscribeAll(topic => heard.push(`all<${topic}`)))
  listen('login', 'afterLogin')
  listen('below', 'afterLogin.deeper')
  listen('events', '', EVENT)
  await publish(tag, data)
  vi.runAllTimers()
  expect(heard).toEqual(expected)
})

test('a handler that throws leaves the next one called, and an ended subscription is silent', async () => {
  tokens.push(
    subscribe('x', null, () => {
      throw new Error('broken page')
    }),
  )
  listen('next', 'x')
  listen('gone', 'x')
  unsubscribe(tokens.at(-1))
  unsubscribe(tokens.at(-1))
  await publish('x', {})
  expect(() => vi.runAllTimers()).toThrow('broken page')
  expect(heard).toEqual(['next<x'])
})
