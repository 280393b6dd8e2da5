import type { PhoneBookEntry } from '@/kit/vCards'
import { mobileNumber } from '@/model/phones'

/** Somebody who is known by a mobile number. */
export interface PhonePerson {
  /** as the phone book has it */
  name: string
  phone: string
  idCode?: string
  /** of a person who has registered with the number */
  regName?: string
  regAvatar?: string
}

const mobileOf = (numbers: string[]) => numbers.map(mobileNumber).find(number => number)

/** Who can be invited, by name. An entry without a mobile number counts for nothing, and each number once. */
export function toPeople(entries: PhoneBookEntry[]): PhonePerson[] {
  const people = new Map<string, PhonePerson>()
  for (const { name, numbers } of entries) {
    const phone = mobileOf(numbers)
    if (phone && !people.has(phone)) people.set(phone, { name: name || phone, phone })
  }
  return [...people.values()].sort((one, two) => one.name.localeCompare(two.name, 'zh-CN'))
}

/** Consecutive pieces, the last one with the rest. */
export function slices<Item>(list: Item[], size: number): Item[][] {
  const pieces: Item[][] = []
  for (let from = 0; from < list.length; from += size) pieces.push(list.slice(from, from + size))
  return pieces
}
