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

/** The same where somebody can write several lines: with Shift the key begins one. */
export const onSendKey = (send: () => unknown) => (event: KeyboardEvent) => {
  if (!event.shiftKey) onEnter(send)(event)
}

/** the field or the text around the open word */
let open: HTMLElement | undefined

/** Makes the open word part of the text. Its field stays in focus. */
export function endWord() {
  const field = open
  if (!field || document.activeElement !== field) return
  const selection = field.isContentEditable ? getSelection() : undefined
  const caret = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined
  field.blur()
  field.focus({ preventScroll: true })
  if (!caret) return
  selection!.removeAllRanges()
  selection!.addRange(caret)
}

/**
 * A button that leaves the field its focus leaves it the open word too, which would come after it into a field that was
 * emptied.
 */
const onClick = ({ target }: Event) => open?.contains(target as Node) || endWord()

if (typeof document !== 'undefined') {
  const capture = { capture: true }
  document.addEventListener(
    'compositionstart',
    ({ target }) => void (open = target instanceof HTMLElement ? target : undefined),
    capture,
  )
  document.addEventListener('compositionend', () => void (open = undefined), capture)
  document.addEventListener('click', onClick, capture)
}
