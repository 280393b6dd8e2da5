/** What browsers before Chromium 103 lack: the system components of phones whose makers no longer renew them. */
AbortSignal.timeout ??= time => {
  const ending = new AbortController()
  setTimeout(() => ending.abort(), time)
  return ending.signal
}
AbortSignal.prototype.throwIfAborted ??= function (this: AbortSignal) {
  if (this.aborted) throw this.reason ?? new DOMException('aborted', 'AbortError')
}
Object.hasOwn ??= (record, key) => Object.prototype.hasOwnProperty.call(record, key)
globalThis.reportError ??= error =>
  void setTimeout(() => {
    throw error
  })
