export const attributeOf = (tag: string, name: string) => Number(new RegExp(`\\b${name}="([^"]*)"`).exec(tag)?.[1] ?? 0)

/** The values of a series; what is missing is nothing. */
export function valuesOf(series: string): number[] {
  const [held = ''] = /<c:val>.*?<\/c:val>/s.exec(series) ?? []
  const values = new Array<number>(attributeOf(/<c:ptCount[^>]*>/.exec(held)?.[0] ?? '', 'val')).fill(0)
  for (const [, at, value] of held.matchAll(/<c:pt idx="(\d+)"[^>]*>\s*<c:v>([^<]*)</g))
    values[Number(at)] = Number(value)
  return values
}
export const cache = (kind: string, texts: (string | number)[]) =>
  `<c:${kind}Cache><c:ptCount val="${texts.length}"/>${texts.map((text, at) => `<c:pt idx="${at}"><c:v>${text}</c:v></c:pt>`).join('')}</c:${kind}Cache>`

/** In a drawn chart, the ground has a line around it, and the names have a small square. */
export const isName = (tag: string) => tag.includes('width="12" height="12"')
export const isBar = (tag: string) => !tag.includes('stroke') && !isName(tag)
