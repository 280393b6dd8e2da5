import { onScopeDispose, shallowReactive } from 'vue'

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
export const isBeingWritten = () => isAnythingUnsaved() || isTyping()

/** Whoever closes or reloads the tab is asked first. */
export function askBeforeUnload() {
  addEventListener('beforeunload', event => {
    if (!isGivenUp && isAnythingUnsaved()) event.preventDefault()
  })
}
/** The app itself has decided to go. */
export const giveUpUnsaved = () => void (isGivenUp = true)
