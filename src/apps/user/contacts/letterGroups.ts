import type { UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { memberUtils, type CheckedMap } from './memberUtils'
import type { Person, SelectOptions, SelectRow } from './protocol'

/** The part of an indexed list that stands under one letter. */
export interface LetterGroup<Entry> {
  key: string
  data: Entry[]
}

/** How many rows stand above each letter. */
export function rowsAbove(groups: LetterGroup<unknown>[]): number[] {
  let rows = 0
  return groups.map(({ data }) => (rows += data.length) - data.length)
}

/** A partner as lists of partners show it. */
export interface PartnerEntry extends UserRecord {
  remarkName?: string
}

/** Digits, the signs between them and the letters, letters; whatever else comes last. */
const isKey = (char: string) => char >= '0' && char <= 'Z'
const OTHERS = '#'

/** Chinese names need `$utils.pinyin.load()` first. */
function letterOf(name: string) {
  const first = $utils.pinyin.getNameChars(name).charAt(0).toUpperCase()
  return isKey(first) ? first : OTHERS
}
/** The longest surnames. What follows them doesn't change how they are read, and thousands of people share a few. */
const SURNAME = 2

export function byLetter<Entry>(entries: Entry[], nameOf: (entry: Entry) => string): LetterGroup<Entry>[] {
  const groups = new Map<string, Entry[]>()
  const letters = new Map<string, string>()
  for (const entry of entries) {
    const surname = nameOf(entry).slice(0, SURNAME)
    const key = letters.get(surname) ?? letterOf(surname)
    letters.set(surname, key)
    const group = groups.get(key)
    if (group) group.push(entry)
    else groups.set(key, [entry])
  }
  const place = (key: string) => (key === OTHERS ? Infinity : key.charCodeAt(0))
  return [...groups].map(([key, data]) => ({ key, data })).sort((one, two) => place(one.key) - place(two.key))
}

/** The user's partners by the names that they are shown with. */
export function buildFriendList(partners: Person[] = []): LetterGroup<PartnerEntry>[] {
  const entries = partners.flatMap(({ user, remarkName }): PartnerEntry[] => {
    if (!user) return []
    const { name = '', avatar = '', phone = '', tags = [] } = $utils.QNUserCache.getUser(user) ?? user
    return [{ idCode: user.idCode, classCodes: user.classCodes, name, avatar, phone, tags, remarkName }]
  })
  return byLetter(entries, memberUtils.getMemberName).map(({ key, data }) => ({
    key,
    data: memberUtils.sortMembers(data),
  }))
}

/** Rows to tick, by their users' own names. Who has none is left out. */
export const buildSelectList = (people: Person[], checked?: CheckedMap, options?: SelectOptions) =>
  byLetter<SelectRow>(
    memberUtils.buildMemberList(people, checked, options).filter(({ user }) => user.name),
    ({ user }) => user.name!,
  )
