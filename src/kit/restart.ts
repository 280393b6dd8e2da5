import { giveUpUnsaved } from './unsaved'

/** Starts the app anew, as if it had been closed and opened again. */
export function restart() {
  giveUpUnsaved()
  location.reload()
}
