/** Puts the clock so many milliseconds ahead. Pages run this by themselves, so it uses nothing from outside. */
export function putClockAhead(time) {
  const realNow = Date.now
  const now = () => realNow() + time
  Date.now = now
  globalThis.Date = new Proxy(Date, {
    construct: (target, given, self) => Reflect.construct(target, given.length ? given : [now()], self),
  })
}
