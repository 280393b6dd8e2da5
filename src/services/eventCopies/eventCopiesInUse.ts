import { getBeingId } from '@/model/objects'
import { DC } from '../dc'
import { eventCopies } from './eventCopies'
import type { EventCopy } from './eventMerge'
import { whenStill } from '@/kit/idle'
import { qnLogs } from '../logs'
import { clearOnSignOut } from '../signOut'

export type Named = { idCode: string }

const SAVE_AFTER = 1000

/** Copies in use. Cards report their loaded contents one by one, so a copy is written once they have gone quiet. */
const inUse = new Map<string, EventCopy>()
const timers = new Map<string, ReturnType<typeof setTimeout>>()

const keyOf = (event: Named) => `${getBeingId(DC.getSubject())}/${getBeingId(event)}`

export async function copyOf(event: Named): Promise<EventCopy | undefined> {
  const key = keyOf(event)
  if (inUse.has(key)) return inUse.get(key)
  try {
    const kept = await eventCopies.get<EventCopy | string>(key)
    const copy = typeof kept === 'string' ? (JSON.parse(kept) as EventCopy) : kept
    if (copy && key === keyOf(event) && !inUse.has(key)) inUse.set(key, copy)
    return inUse.get(key)
  } catch (error) {
    qnLogs.log('读取事项缓存出错', error)
  }
}

export function saveCopy(event: Named, copy: EventCopy) {
  const key = keyOf(event)
  copy.savedAt = Date.now()
  inUse.set(key, copy)
  clearTimeout(timers.get(key))
  const write = () => {
    timers.delete(key)
    eventCopies.set(key, copy).catch(error => qnLogs.log('保存事项缓存出错', error))
  }
  // a large one takes longer than a frame; meanwhile there may be a newer one, or nobody any more
  const timer = setTimeout(() => whenStill(() => timers.get(key) === timer && write()), SAVE_AFTER)
  timers.set(key, timer)
}

clearOnSignOut(() => {
  timers.forEach(clearTimeout)
  timers.clear()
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
