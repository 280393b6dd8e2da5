/**
 * Tells TypeScript the signature of what clock.mjs exports; `time` counts milliseconds.
 */
export function putClockAhead(time: number): void
