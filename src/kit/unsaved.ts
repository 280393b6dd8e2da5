import { onScopeDispose, shallowReactive } from 'vue'
import { isCovered } from './covers'

const holders = shallowReactive(new Set<() => boolean>())
let isGivenUp = false

/** A component says whether it holds something that would be lost with the app, for as long as it stands. */
export function holdUnsaved(isUnsaved: () => boolean) {
  holders.add(isUnsaved)
  onScopeDispose(() => void holders.delete(isUnsaved), true)
}

/** What is saved once the cursor leaves its field counts too. */
function isTyping() {
  const field = document.activeElement
  return (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) && field.value !== ''
}

export const isAnythingUnsaved = () => [...holders].some(isUnsaved => isUnsaved())
/** Somebody has opened something over a page, or begun to write there. */
export const isAnythingBegun = () => isCovered() || isAnythingUnsaved() || isTyping()

/** Whoever closes or reloads the tab is asked first. */
export function askBeforeUnload() {
  addEventListener('beforeunload', event => {
    if (!isGivenUp && isAnythingUnsaved()) event.preventDefault()
  })
}
/** The app itself has decided to go. */
export const giveUpUnsaved = () => void (isGivenUp = true)
