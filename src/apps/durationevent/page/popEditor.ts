export interface PopEditorParams {
  object?: unknown
  vars: { title?: string; value?: string; placeholder?: string; maxLength?: number | string }
}

const USUAL = 140

/** Undefined lifts the limit, which an opener asks for with -1. */
export function maxLengthOf(wanted?: number | string): number | undefined {
  const length = parseInt(String(wanted))
  if (length === -1) return undefined
  return length > 0 ? length : USUAL
}
