/** Names that several of them bear. Only their numbers tell these people apart. */
export function sharedNames<Row>(rows: Row[], nameOf: (row: Row) => string): Set<string> {
  const [known, shared] = [new Set<string>(), new Set<string>()]
  for (const name of rows.map(nameOf)) (known.has(name) ? shared : known).add(name)
  return shared
}
