import type { PageHandle } from '@/kit/pages/types'

const REARM_MS = 800

/**
 * Lets a tap through and drops those that follow until the guard is armed again, so that a double tap opens one page.
 * A guard that was never declared is ready.
 */
export function onceClick<Args extends unknown[]>(
  owner: Pick<PageHandle, 'guards'>,
  action: (...args: Args) => unknown,
  guardName: string,
  ...args: Args
) {
  if (owner.guards[guardName] === false) return
  owner.guards[guardName] = false
  setTimeout(() => (owner.guards[guardName] = true), REARM_MS)
  return action(...args)
}
