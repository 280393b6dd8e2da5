import { getBeingId } from '@/model/objects'
import { DC } from '../dc'
import { eventCopies } from './eventCopies'
import type { EventCopy } from './eventMerge'
import { whenStill } from '@/kit/idle'
import { isAppShown, onAppHide } from '@/kit/lifecycle'
import type { ItemList } from '@/model/eventCodes'
import { qnLogs } from '../logs'
import { clearOnSignOut } from '../signOut'

export type Named = { idCode: string }

const SAVE_AFTER = 1000
/** A phone is busy for a moment with the copy of so many lines, and for a second with that of thousands. */
const MANY_LINES = 500

/** Copies in use. Cards report their loaded contents one by one, so a copy is written once they have gone quiet. */
const inUse = new Map<string, EventCopy>()
const timers = new Map<string, ReturnType<typeof setTimeout>>()

const keyOf = (event: Named) => `${getBeingId(DC.getSubject())}/${getBeingId(event)}`

/** Its page is drawn without a moment's wait. */
export const isAtHand = (event: Named) => inUse.has(keyOf(event))

export async function copyOf(event: Named): Promise<EventCopy | undefined> {
  const key = keyOf(event)
  if (inUse.has(key)) return inUse.get(key)
  try {
    const copy = await eventCopies.get<EventCopy>(key)
    if (copy && key === keyOf(event) && !inUse.has(key)) inUse.set(key, copy)
    return inUse.get(key)
  } catch (error) {
    qnLogs.log('读取事项缓存出错', error)
  }
}

export const hasManyLines = ({ links }: Pick<EventCopy, 'links'>) =>
  links.reduce((sum, { content }) => sum + ((content as Partial<ItemList> | undefined)?.items?.length ?? 0), 0) >
  MANY_LINES

/** What is written once the user has left the app. Until then nobody needs it but the app itself, which has it. */
const whenLeft = new Map<string, () => void>()
let isWatching = false
function onceLeft(key: string, write: () => void) {
  whenLeft.set(key, write)
  if (isWatching) return
  isWatching = true
  onAppHide(() => {
    for (const write of whenLeft.values()) write()
    whenLeft.clear()
  })
}

export function saveCopy(event: Named, copy: EventCopy) {
  const key = keyOf(event)
  copy.savedAt = Date.now()
  inUse.set(key, copy)
  clearTimeout(timers.get(key))
  const write = () => {
    if (timers.get(key) !== timer) return
    timers.delete(key)
    eventCopies.set(key, copy).catch(error => qnLogs.log('保存事项缓存出错', error))
  }
  // a large one takes longer than a frame; meanwhile there may be a newer one, or nobody any more
  const timer = setTimeout(() => {
    if (hasManyLines(copy) && isAppShown()) onceLeft(key, write)
    else whenStill(write)
  }, SAVE_AFTER)
  timers.set(key, timer)
}

clearOnSignOut(() => {
  timers.forEach(clearTimeout)
  timers.clear()
  whenLeft.clear()
  inUse.clear()
})

export async function removeCopy(event: Named): Promise<void> {
  const key = keyOf(event)
  clearTimeout(timers.get(key))
  timers.delete(key)
  inUse.delete(key)
  await eventCopies.remove(key)
}

/** Changes the stored copy of an event, if there is one. It isn't written when `edit` finds nothing to change. */
export async function changeCopy(event: Named | undefined, edit: (copy: EventCopy) => unknown) {
  const copy = event?.idCode ? await copyOf(event) : undefined
  if (copy && edit(copy) !== false) saveCopy(event!, copy)
}
