/**
 * A text ends at the first of these signs for the database, and whatever stands behind the last ones is read backwards,
 * also a colleague's words beside a name. Nobody sees them: they come along with what is copied elsewhere.
 */
const UNSEEN = /[\u0000-\u0008\u000e-\u001f\u202a-\u202e\u2066-\u2069]/g

/** Takes them out of all that came in, but for what the sender says he had found. */
export function dropUnseen(given: unknown) {
  if (typeof given !== 'object' || given === null) return
  const record = given as Record<string, unknown>
  for (const [name, value] of Object.entries(record))
    if (typeof value === 'string') record[name] = value.replace(UNSEEN, '')
    else if (name !== '_base') dropUnseen(value)
}
