import { getClassCode, type ObjectRecord } from '@/model/objects'
import type { Topics } from './topics'

/**
 * The app-wide bus. Topics are dotted texts: who subscribes to one also hears everything published below it, and an
 * object is announced once for each of its class codes, so that one can listen to one kind of object only.
 */
export type BusHandler<Data = any> = (topic: string, data: Data) => unknown // eslint-disable-line @typescript-eslint/no-explicit-any -- each tag has its own data

/** Without a tag a changed object is announced to everybody who shows it. */
export type Tag = keyof Topics | '' | null | undefined
export type Carried<T extends Tag> = T extends keyof Topics ? Topics[T] : ObjectRecord

const ALL = '*'
const topics = new Map<string, Map<string, BusHandler>>()
let count = 0

/** The topic itself, then its shorter and shorter prefixes, then the wildcard. */
function listenedTopics(topic: string): string[] {
  const found = [topic]
  for (let end = topic.lastIndexOf('.'); end >= 0; end = topic.lastIndexOf('.', end - 1)) {
    found.push(topic.slice(0, end))
    if (end === 0) break
  }
  if (!found.includes(ALL)) found.push(ALL)
  return found.filter(name => topics.has(name))
}

function deliver(topic: string, data: unknown) {
  const handlers = listenedTopics(topic).flatMap(name => [...topics.get(name)!.values()])
  for (const handler of handlers) {
    try {
      handler(topic, data)
    } catch (error) {
      // the others still hear it; the failure surfaces on a turn of its own
      setTimeout(() => {
        throw error
      })
    }
  }
}

function publishOn(topic: string, data: unknown) {
  if (listenedTopics(topic).length) setTimeout(() => deliver(topic, data))
}

export async function publish<T extends Tag>(tag: T, data: Carried<T>): Promise<void> {
  const topic = tag || ALL
  const object = data as Partial<ObjectRecord> | null | undefined
  if (!object?.idCode) return publishOn(topic, data)
  const classCodes = object.classCodes ?? [getClassCode(object.idCode.includes('@') ? object : '')]
  for (const classCode of classCodes) publishOn(`${topic}.${classCode}`, data)
}

export function subscribe<T extends Tag>(
  tag: T,
  classCode: string | null | undefined,
  handler: BusHandler<Carried<T>>,
) {
  const token = `bus-${++count}`
  if (typeof handler !== 'function') return token
  const topic = classCode ? `${tag || ALL}.${classCode}` : tag || ALL
  if (!topics.has(topic)) topics.set(topic, new Map())
  topics.get(topic)!.set(token, handler)
  return token
}

export const subscribeAll = (handler: BusHandler<unknown>) => subscribe('', null, handler)

export function unsubscribe(token: string | null | undefined) {
  if (!token) return
  for (const [topic, handlers] of topics) {
    if (handlers.delete(token) && !handlers.size) topics.delete(topic)
  }
}
