import { Visibility } from '@/model/eventClasses'
import type { ContentRow } from './tables'

// Contents and comments are for everybody who sees their event, for some people, or for their creator alone.

export type Seen = Pick<ContentRow, 'creator' | 'isPrivate' | 'whiteList'>

export const seenByAll = (creator: string): Seen => ({ creator, isPrivate: Visibility.Public, whiteList: '[]' })

/** Those who see what is private; nobody is named where all do. */
export const peopleOf = ({ creator, isPrivate, whiteList }: Seen) =>
  isPrivate ? [...new Set([creator, ...(JSON.parse(whiteList) as string[])])] : undefined

/** The same in SQL: whether `user` sees a row of `table`. */
export const seenBy = (user: string, table = 'contentLinks') =>
  `(${table}.isPrivate = ${Visibility.Public} OR ${table}.creator = ${user} OR (${table}.isPrivate = ${Visibility.WhiteList}
    AND EXISTS (SELECT 1 FROM json_each(${table}.whiteList) WHERE value = ${user})))`

/** What a caller asks for. */
export function visibilityOf(asked: {
  isPrivate?: unknown
  whiteList?: { idCode: string }[]
}): [isPrivate: number, whiteList: string[]] {
  const isPrivate = Number(asked.isPrivate)
  if (isPrivate === Visibility.WhiteList) return [isPrivate, (asked.whiteList ?? []).map(({ idCode }) => idCode)]
  return [isPrivate === Visibility.Private ? isPrivate : Visibility.Public, []]
}
