import { md5 } from 'js-md5'
import { device } from '@/kit/device'
import { network, type HttpReply } from '@/kit/http'
import { randomId } from '@/kit/randomId'
import { storage } from '@/kit/storage'

/** Where an answer was lost, the server may have done the work: whoever tries again says so by the same id. */
interface Unheard {
  id: string
  object: string
  since: number
}
type ByContents = [digest: string, unheard: Unheard]
const KEPT_KEY = 'actions.unheard'
/** Without what can't be read, or the app would never start again. */
function kept() {
  const stored = storage.get<ByContents[]>(KEPT_KEY)
  return Array.isArray(stored) ? stored.filter(entry => Array.isArray(entry) && entry[1]?.id) : []
}
const unheard = new Map(kept())
const onTheirWay = new Map<string, ByContents>()
export const isAnythingOnItsWay = () => onTheirWay.size > 0
/** The phone may close the app before it hears, and its user does the same again. */
function keep() {
  const open = [...unheard, ...onTheirWay.values()]
  storage.set(KEPT_KEY, open.length ? open : undefined)
}
/** Later the user means a new thing, although it reads the same. */
const KEPT_MS = 10 * 60_000

/** the latest action on each object, and what waits for its next try */
const latest = new Map<string, object>()
const tryingAgain = new Map<string, Promise<unknown>>()

/** Asking twice changes nothing. Codes come from the server too, so it is told by their names. */
export const isQuestion = (code: string) =>
  /(^|\.)(get|query|list|load|read|init|browse|sovv|preMessages|my[A-Z])[^.]*$/.test(code)

export const sleep = (time: number) => new Promise(done => setTimeout(done, time))

type Send = (onHeard: () => void) => Promise<HttpReply>

const MOST_AT_ONCE = 4

/** A line may swallow a call without an error. Then another one gets through, while the first may still be answered. */
export async function heard<Reply extends object>(
  send: (onHeard: () => void) => Promise<Reply>,
  mayGoOn = () => true,
): Promise<Reply> {
  let isHeard = false
  const next = () => send(() => (isHeard = true))
  const tries = [next()]
  for (;;) {
    const reply = await Promise.race([...tries, sleep(network.silence).then(() => null)])
    if (reply) return reply
    if (isHeard || tries.length === MOST_AT_ONCE || !mayGoOn()) return Promise.race(tries)
    tries.push(next())
  }
}

/** Tries again by itself for a few seconds. Whoever knows that there is no network doesn't wait for one. */
export async function persist(send: Send, mayGoOn = () => true): Promise<HttpReply> {
  for (const pause of network.pauses) {
    try {
      return await heard(send, mayGoOn)
    } catch (error) {
      // older browsers know no reason why a call was ended
      const isLate = error instanceof DOMException && /^(Timeout|Abort)Error$/.test(error.name)
      if (isLate || !device.isOnline() || !mayGoOn()) throw error
      await sleep(pause)
    }
  }
  return heard(send, mayGoOn)
}

interface Action {
  /** who does what with which contents */
  contents: string
  object: string
}

/**
 * Sends what a user does until an answer comes, under one id. An older action never arrives behind a newer one on the
 * same object: the newer waits for it, or it isn't tried again.
 */
export async function act(
  { contents, object }: Action,
  send: (id: string, onHeard: () => void) => Promise<HttpReply>,
): Promise<HttpReply> {
  while (object && tryingAgain.has(object)) await tryingAgain.get(object)
  const key = md5(contents)
  const known = unheard.get(key)
  const mine = { id: known && Date.now() - known.since < KEPT_MS ? known.id : randomId(), object, since: Date.now() }
  if (object) latest.set(object, mine)
  onTheirWay.set(mine.id, [key, mine])
  keep()

  let goOn = () => {}
  let isFirst = true
  const isLatest = () => !object || latest.get(object) === mine
  const attempt = async (onHeard: () => void) => {
    if (!isFirst) return send(mine.id, onHeard)
    isFirst = false
    return send(mine.id, onHeard).catch((error: unknown) => {
      if (object && isLatest()) tryingAgain.set(object, new Promise<void>(done => (goOn = done)))
      throw error
    })
  }
  try {
    const reply = await persist(attempt, isLatest)
    // a proxy that gave up doesn't know either whether the work was done
    if (reply.status !== 200) {
      unheard.set(key, mine)
      return reply
    }
    unheard.delete(key)
    // what he did since then to the same thing makes a repetition a new wish
    if (object) for (const [same, other] of unheard) if (other.object === object) unheard.delete(same)
    return reply
  } catch (error) {
    unheard.set(key, mine)
    throw error
  } finally {
    onTheirWay.delete(mine.id)
    keep()
    if (object && isLatest()) {
      latest.delete(object)
      tryingAgain.delete(object)
    }
    goOn()
  }
}
