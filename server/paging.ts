/** Callers may send anything: a whole number that the database takes, from 0 on. */
export const countOf = (value: unknown) =>
  Math.min(Number.MAX_SAFE_INTEGER, Math.max(0, Math.trunc(Number(value)) || 0))

/** What `LIMIT ? OFFSET ?` takes: the usual size when none is asked for, and never more than `most`. */
export const pageOf = (
  { from, size }: { from?: unknown; size?: unknown },
  { usual = 10, most = 50 } = {},
): [size: number, from: number] => [Math.min(most, countOf(size) || usual), countOf(from)]
