const UNITS = ['B', 'KB', 'MB', 'GB']

/** At most two decimals, cut off and not rounded: a size never looks like the next unit's. */
export function showSize(bytes: number): string {
  let [size, unit] = [Math.trunc(bytes), 0]
  while (size >= 1024 && unit < UNITS.length - 1) {
    size /= 1024
    unit++
  }
  return `${Math.floor(size * 100) / 100}${UNITS[unit]}`
}
