const two = (value: number) => String(value).padStart(2, '0')

/** Dates of a sheet have no zone: they are kept as if they were at Greenwich. */
export function cellText(cell: unknown): string {
  if (typeof cell === 'boolean') return cell ? 'TRUE' : 'FALSE'
  // sums of parts show what computers can't write exactly
  if (typeof cell === 'number') return String(Number(cell.toPrecision(12)))
  if (!(cell instanceof Date)) return typeof cell === 'string' ? cell : ''
  const day = `${cell.getUTCFullYear()}-${two(cell.getUTCMonth() + 1)}-${two(cell.getUTCDate())}`
  const time = `${two(cell.getUTCHours())}:${two(cell.getUTCMinutes())}`
  return time === '00:00' ? day : `${day} ${time}`
}

const [LEAST, MOST] = [56, 240]
const lengthOf = (text: string) => [...text].reduce((sum, sign) => sum + (sign > '\u2e80' ? 14 : 8), 17)

/** Where each column begins, and where the last one ends. The first rows say how wide they are. */
export function columnEdges(rows: unknown[][]): number[] {
  const edges = [0]
  const first = rows.slice(0, 200)
  const count = first.reduce((most, row) => Math.max(most, row.length), 0)
  for (let column = 0; column < count; column++) {
    const wanted = first.reduce((most, row) => Math.max(most, lengthOf(cellText(row[column]))), LEAST)
    edges.push(edges.at(-1)! + Math.min(MOST, wanted))
  }
  return edges
}
