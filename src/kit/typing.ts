// An input method keeps a word open under the caret until it is chosen, often by Enter.

/** Safari ends the word before it tells of the key, and leaves nothing but the old code to know that by. */
const COMPOSING = 229
export const belongsToWord = ({ isComposing, keyCode }: KeyboardEvent) => isComposing || keyCode === COMPOSING

/** Hears the key that confirms a field, and not the one that only chooses a word. */
export const onEnter = (confirmed: () => unknown) => (event: KeyboardEvent) => {
  if (belongsToWord(event)) return
  event.preventDefault()
  confirmed()
}

type Field = HTMLInputElement | HTMLTextAreaElement
let open: Field | undefined
const isField = (target: unknown): target is Field =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement

/**
 * A button that leaves the field its focus leaves it the open word too. The word has to be part of the text before the
 * button takes that, or it would come after it into a field that was emptied.
 */
function endWord({ target }: Event) {
  const field = open
  if (!field || target === field || document.activeElement !== field) return
  field.blur()
  field.focus({ preventScroll: true })
}

if (typeof document !== 'undefined') {
  const capture = { capture: true }
  document.addEventListener(
    'compositionstart',
    ({ target }) => void (open = isField(target) ? target : undefined),
    capture,
  )
  document.addEventListener('compositionend', () => void (open = undefined), capture)
  document.addEventListener('click', endWord, capture)
}
