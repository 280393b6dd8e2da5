/** The most that one field, list or tree takes. No honest use comes near it; the fields of the app stop there. */
export const Most = {
  /** signs of a name or title */
  line: 2000,
  /** signs of a remark or question */
  text: 20_000,
  /** signs of anything else: a text with its formats, a form, a plan */
  document: 1_000_000,
  /** people who are invited at once, things that are moved, copied or deleted at once */
  people: 1000,
  /** events that come about by one copy */
  copies: 10_000,
  /** entries of any other list */
  entries: 20_000,
  /** tasks below tasks */
  depth: 50,
  /** records inside records */
  layers: 100,
} as const
