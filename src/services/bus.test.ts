import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { PubsubTags } from '@/event/tags'
import { publish, subscribe, subscribeAll, unsubscribe, type Tag } from './bus'

const EVENT = 'morvane.platform.event.DurationEvent'
const PROJECT = 'kelbo.base.purpose.Project'
const DETAIL = PubsubTags.DEventDetail
const project = { idCode: `${EVENT}@1_2`, classCodes: [EVENT, PROJECT] }

let tokens: string[] = []
const heard: string[] = []
const listen = (name: string, tag: Tag, classCode?: string) =>
  tokens.push(subscribe(tag, classCode, topic => heard.push(`${name}<${topic}`)))
const listenToAll = () => tokens.push(subscribeAll(topic => heard.push(`all<${topic}`)))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  tokens.forEach(unsubscribe)
  tokens = []
  heard.length = 0
  vi.useRealTimers()
})

test('an object is announced once for each class, to its topic first and to everybody last', async () => {
  listenToAll()
  listen('tag', DETAIL)
  listen('projects', DETAIL, PROJECT)
  listen('any tag', '', PROJECT)
  await publish(DETAIL, project)
  expect(heard).toEqual([])
  vi.runAllTimers()
  expect(heard).toEqual([
    `tag<${DETAIL}.${EVENT}`,
    `all<${DETAIL}.${EVENT}`,
    `projects<${DETAIL}.${PROJECT}`,
    `tag<${DETAIL}.${PROJECT}`,
    `all<${DETAIL}.${PROJECT}`,
  ])
})

test.each([
  ['a plain record on its tag alone', () => publish('afterLogin', {}), ['login<afterLogin', 'all<afterLogin']],
  [
    'an object without class codes by the class of its id',
    () => publish('', { idCode: `${EVENT}@1_2` }),
    [`events<*.${EVENT}`, `all<*.${EVENT}`],
  ],
  ['an object with no class at all on no topic', () => publish(DETAIL, { idCode: 'x@1_2', classCodes: [] }), []],
])('publishes %s', async (_what, announce, expected) => {
  listenToAll()
  listen('login', 'afterLogin')
  listen('below', 'afterLogin', 'deeper')
  listen('events', '', EVENT)
  await announce()
  vi.runAllTimers()
  expect(heard).toEqual(expected)
})

test('a handler that throws leaves the next one called, and an ended subscription is silent', async () => {
  tokens.push(
    subscribe('afterLogin', null, () => {
      throw new Error('broken page')
    }),
  )
  listen('next', 'afterLogin')
  listen('gone', 'afterLogin')
  unsubscribe(tokens.at(-1))
  unsubscribe(tokens.at(-1))
  await publish('afterLogin', {})
  expect(() => vi.runAllTimers()).toThrow('broken page')
  expect(heard).toEqual(['next<afterLogin'])
})
