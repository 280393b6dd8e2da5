const UNITS = 'BKMGT'

/** A size in its largest unit, rounded; less than nothing keeps its sign. */
export function sizeText(bytes: number): string {
  let [size, unit] = [Math.abs(bytes), 0]
  for (; size >= 1024 && unit < UNITS.length - 1; unit++) size /= 1024
  return `${bytes < 0 ? '-' : ''}${Math.round(size)}${UNITS[unit]}`
}

/** How much of the space is taken. */
export function usedShare({ total, rest }: { total: number; rest: number }): string {
  if (rest < 0) return '已用完'
  return total > 0 ? `${Math.round(((total - rest) / total) * 100)}%` : '未分配空间'
}
