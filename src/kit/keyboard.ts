type HeightChanged = (
  /** 0 once it is closed */
  height: number,
  /** how much of the page it covers: nothing where the phone makes the whole window smaller */
  covered: number,
  /** how far the phone has moved the page up, to show a low field */
  lifted: number,
) => void

/** Smaller changes are an address bar that comes or goes. */
const LEAST_HEIGHT = 100

const isTyping = () => {
  const focused = document.activeElement as HTMLElement | null
  return !!focused && (focused.isContentEditable || /^(INPUT|TEXTAREA)$/.test(focused.tagName))
}

const heard = new Set<HeightChanged>()
let whole = 0
let known = '0 0'

function measure() {
  const { height: enlarged, scale, offsetTop } = visualViewport!
  // with two fingers enlarged, the page shows less of itself without any keyboard
  const seen = enlarged * scale
  // somebody can close the keyboard and stay in the field
  whole = isTyping() ? Math.max(whole, innerHeight) : innerHeight
  const missing = Math.round(whole - seen)
  const height = missing < LEAST_HEIGHT ? 0 : missing
  const covered = height && Math.round(innerHeight - seen)
  const lifted = Math.min(covered, Math.round(offsetTop))
  if (`${height} ${lifted}` === known) return
  known = `${height} ${lifted}`
  for (const changed of [...heard]) changed(height, covered, lifted)
}
const events = ['resize', 'scroll'] as const

/** Calls `changed` when the soft keyboard opens, closes or grows, or the page moves under it. Returns what stops it. */
export function onKeyboardHeight(changed: HeightChanged): () => void {
  if (!heard.size) {
    whole = innerHeight
    for (const name of events) visualViewport?.addEventListener(name, measure)
  }
  heard.add(changed)
  return () => {
    heard.delete(changed)
    if (!heard.size) for (const name of events) visualViewport?.removeEventListener(name, measure)
  }
}
