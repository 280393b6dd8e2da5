import type { GroupCode } from './groupRanges'
import type { LetterGroup } from './letterGroups'
import { memberUtils } from './memberUtils'
import type { SelectRow } from './protocol'

/** One source of people, as a panel that opens. */
export interface ContactGroup {
  id: string
  code: GroupCode
  title: string
  /** partners stand under their letters, everybody else under an empty one */
  letters: LetterGroup<SelectRow>[]
  expanded: boolean
  isLoading: boolean
  /** asks the server for the rows; gone once they are up to date */
  refresh?: () => Promise<LetterGroup<SelectRow>[]>
  /** rows of which there may be thousands, so the other groups don't wait for them; nothing when there is nobody */
  later?: () => Promise<LetterGroup<SelectRow>[] | undefined>
}

export const flat = (data: SelectRow[]): LetterGroup<SelectRow>[] => (data.length ? [{ key: '', data }] : [])
export const rowsOf = ({ letters }: Pick<ContactGroup, 'letters'>) => letters.flatMap(({ data }) => data)
export const countOf = ({ letters }: ContactGroup) => letters.reduce((count, { data }) => count + data.length, 0)

/** Everybody once, from the first group that has him; a ticked row goes before one that isn't. */
export function joined(rows: SelectRow[]): SelectRow[] {
  const found = new Map<string, SelectRow>()
  for (const row of rows) {
    const known = found.get(row.user.idCode)
    if (!known || (row.checked && !known.checked)) found.set(row.user.idCode, row)
  }
  return [...found.values()]
}

/** Keyboards add a blank to a word that they complete. */
export function matches(typed: string) {
  const text = typed.trim()
  return (row: SelectRow) =>
    memberUtils.getMemberName(row).includes(text) || memberUtils.getMemberPhone(row).includes(text)
}

/** What the user ticked, or took away, stays with its people when the rows are fetched again. */
export function keepTicks(old: SelectRow[], letters: LetterGroup<SelectRow>[]) {
  const ticks = new Map(old.map(({ user, checked, on }) => [user.idCode, { checked, on }]))
  for (const row of rowsOf({ letters })) Object.assign(row, ticks.get(row.user.idCode))
  return letters
}
