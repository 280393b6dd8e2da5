import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { dispatch } from '@/apps/actions'

const NEXT_LOOK = 2000
const LONGEST_WAIT = 10 * 60_000

export const sleep = (time: number) => new Promise(done => setTimeout(done, time))

/** What the server says about events of a class, mostly that it is still at work on them. */
export interface Hint {
  title?: string
  name?: string
  color?: string
  /** it will be over soon */
  needRefresh?: boolean
  /** how long to wait between two looks, in milliseconds */
  refreshDelay?: number
}

function hintsOf({ classCodes = [] }: Pick<DEvent, 'classCodes'>): Hint[] {
  const hints = $utils.uiService.getContentSettingGroup('style.hint') as Record<string, Hint> | undefined
  return classCodes.flatMap(classCode => hints?.[classCode] ?? [])
}
export const hintOf = (event: Pick<DEvent, 'classCodes'>): Hint | undefined => hintsOf(event)[0]

const isInWork = async (idCode: string) =>
  hintsOf(await dispatch('apps/durationevent/queryEventInfo', { object: { idCode } })).some(hint => hint.needRefresh)

/** Nobody waits longer for an event to be ready. */
export function untilTooLong(): () => boolean {
  const end = Date.now() + LONGEST_WAIT
  return () => Date.now() < end
}

/** Looks again and again, as long as somebody waits, until the server is done with the event. */
export async function waitForServer({ idCode }: DEvent, isAwaited: () => boolean, nextLook = NEXT_LOOK) {
  $utils.qnLogs.log('等待事项处理', idCode, Date.now())
  while (isAwaited() && (await isInWork(idCode).catch(() => false))) await sleep(nextLook)
}
