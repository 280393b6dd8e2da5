import { isRefusal, showFailure } from '@/services/failure'
import { unasked } from '@/services/gateway'
import { useNextTry } from './nextTry'
import { onReconnect } from './onReconnect'

/** Loads what nothing can be shown without, and tries again by itself as long as it is missing. */
export function loadMissing(load: () => Promise<unknown>, isMissing: () => boolean) {
  const nextTry = useNextTry(again)
  const ask = () => load().catch(error => (isRefusal(error) || nextTry.later(), Promise.reject(error)))
  function again() {
    if (isMissing()) unasked(ask).catch(() => undefined)
  }
  ask().catch(showFailure)
  onReconnect(again)
}
