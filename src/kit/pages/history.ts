/**
 * Keeps the browser's history as deep as the page stack, one entry a page, so that the browser's back button closes the
 * page on top. An entry knows only its depth: the stack decides what stands, and `settle` brings the history after it.
 */
interface Followed {
  /** how many pages lie over the first one */
  depth(): number
  /** what stands behind the `#` */
  address(): string
  /** the user went back that many entries; settled when the pages have closed or refused */
  pressed(steps: number): Promise<void>
  /** the user wrote another address behind the `#` */
  written(address: string): void
}

/** A move that ends where it began fires no popstate. */
const LOST_MOVE = 1000

let followed: Followed
let at = 0
/** the deepest entry that is there to go forward to, after a back press */
let end = 0
let ownMove: { to: number; arrive: () => void } | undefined
let settling: Promise<void> | undefined
let changed = false

const depthOf = (state: unknown) => (state as { depth?: number } | null)?.depth

const write = (method: 'pushState' | 'replaceState') => history[method]({ depth: at }, '', `#${followed.address()}`)

/** Our own move: the next one waits until the browser has arrived. */
async function go(steps: number) {
  await new Promise<void>(arrive => {
    ownMove = { to: at + steps, arrive }
    setTimeout(arrive, LOST_MOVE)
    history.go(steps)
  })
  ownMove = undefined
  at = depthOf(history.state) ?? 0
}

async function follow() {
  while (at !== followed.depth()) {
    const depth = followed.depth()
    // An entry that is there is used again: browsers skip entries that were added without a tap.
    if (depth <= end) await go(depth - at)
    else {
      end = ++at
      write('pushState')
    }
  }
  write('replaceState')
}

async function settleAll() {
  while (changed) {
    changed = false
    await follow()
  }
  settling = undefined
}

/** Brings the history after the stack. Every change of the stack calls it. */
export function settle(): Promise<void> {
  changed = true
  settling ??= settleAll()
  return settling
}

async function onPopState(event: PopStateEvent) {
  const depth = depthOf(event.state)
  if (depth === undefined) {
    // Someone wrote into the address. That made a new entry over ours, which we leave again.
    const written = location.hash.slice(1)
    end = ++at
    write('replaceState')
    await settle()
    return followed.written(written)
  }
  if (ownMove) {
    const { to, arrive } = ownMove
    // The browser came out below both ends of our move: the user pressed back meanwhile.
    const pressed = Math.min(at, to) - depth
    if (pressed > 0) await followed.pressed(pressed)
    return arrive()
  }
  const steps = at - depth
  at = depth
  if (steps > 0) await followed.pressed(steps)
  await settle()
}

/** A reload in the depth finds its old entry; the first `settle` then goes back to the first one. */
export function followStack(stack: Followed) {
  followed = stack
  at = end = depthOf(history.state) ?? 0
  addEventListener('popstate', onPopState)
  // Coming back from another site: what lay ahead of us is that site now.
  addEventListener('pageshow', (event: PageTransitionEvent) => event.persisted && (end = at))
}
