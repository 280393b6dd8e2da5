/**
 * What is saved as a whole goes with the state that its page had loaded, as `_base`. Whoever saves changes what differs
 * from it and nothing else. Calls without a base write all that they hold.
 */
export interface Based<Fields> {
  _base?: Partial<Fields>
}

/** The refusal of a change to something that has become another meanwhile. The page reads it anew and tries again. */
export const CHANGED = 'changedMeanwhile'

export const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? '') === JSON.stringify(other ?? '')

/** The fields of a record that the user changed. */
export function changedFields<Fields extends object>(wanted: Fields, base?: Partial<Fields>): Partial<Fields> {
  if (!base) return wanted
  const changed = Object.entries(wanted).filter(([key, value]) => !isSame(value, base[key as keyof Fields]))
  return Object.fromEntries(changed) as Partial<Fields>
}

interface Listed {
  idCode: string
}

/** A list as I left it, with what others have put into it, changed or taken out of it since I began. */
export function mergedList<Item extends Listed>(before: Item[] = [], mine: Item[] = [], now: Item[] = []): Item[] {
  const [begun, left, current] = [before, mine, now].map(list => new Map(list.map(item => [item.idCode, item])))
  const isMine = (item: Item) => JSON.stringify(begun!.get(item.idCode)) !== JSON.stringify(item)
  return [
    ...mine.flatMap(item => (isMine(item) ? item : (current!.get(item.idCode) ?? []))),
    ...now.filter(({ idCode }) => !begun!.has(idCode) && !left!.has(idCode)),
  ]
}

/** What was ticked in a list of choices: what I changed, and what others have changed since I began. */
export const mergedChoices = (before: unknown[], mine: unknown[], now: unknown[]) => [
  ...now.filter(choice => mine.includes(choice) || !before.includes(choice)),
  ...mine.filter(choice => !before.includes(choice) && !now.includes(choice)),
]
