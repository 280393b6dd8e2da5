const LONGEST_MS = 3000

/** Scrolls to where somebody was before, as soon as there is that much again; unless he goes his own way meanwhile. */
export function returnTo(body: HTMLElement, top: number) {
  const until = performance.now() + LONGEST_MS
  const own = new AbortController()
  for (const name of ['pointerdown', 'wheel', 'keydown'])
    body.addEventListener(name, () => own.abort(), { passive: true, signal: own.signal })
  function go() {
    if (own.signal.aborted) return
    body.scrollTop = top
    if (body.scrollTop < top - 1 && performance.now() < until) requestAnimationFrame(go)
    else own.abort()
  }
  go()
}
