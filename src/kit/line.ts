interface Line {
  saveData?: boolean
  effectiveType?: string
}

/** Somebody who saves data pays for it, and on a slow line it would be in the way of what he asks for. */
export function isPrecious() {
  const { saveData, effectiveType = '4g' } = (navigator as { connection?: Line }).connection ?? {}
  return !!saveData || effectiveType !== '4g'
}
