import { chineseNumber } from '../numerals'

const circled = (value: number) => (value <= 20 ? String.fromCodePoint(0x245f + value) : String(value))
/** How lines are counted in ways that their drawer takes for plain numbers. */
const WAYS: [kind: RegExp, say: (value: number) => string][] = [
  [/^ea1\w*Plain$/, chineseNumber],
  [/^ea1\w*Period$/, value => `${chineseNumber(value)}.`],
  [/^circleNum/, circled],
  [/^arabicParenBoth$/, value => `(${value})`],
  [/^alphaLcParenBoth$/, value => `(${String.fromCharCode(96 + value)})`],
  [/^alphaUcParenBoth$/, value => `(${String.fromCharCode(64 + value)})`],
]
const attribute = (tag: string, name: string) => new RegExp(`\\b${name}="([^"]*)"`).exec(tag)?.[1] ?? ''

/** Writes the numbers of lines as signs before them. */
export const numberLines = (xml: string) =>
  xml.replace(/<(p|a):txBody>.*?<\/\1:txBody>/gs, body => {
    const counts: { kind: string; value: number }[] = []
    return body.replace(/<a:p>.*?<\/a:p>/gs, line => {
      // what is empty isn't counted
      if (!/<a:(r|fld)\b/.test(line)) return line
      const level = Number(attribute(/<a:pPr\b[^>]*>/.exec(line)?.[0] ?? '', 'lvl'))
      const [tag] = /<a:buAutoNum\b[^>]*>/.exec(line) ?? []
      const before = counts[level]
      counts.length = level
      if (!tag) return line
      const kind = attribute(tag, 'type')
      const value = before?.kind === kind ? before.value + 1 : Number(attribute(tag, 'startAt') || 1)
      counts[level] = { kind, value }
      const [, say] = WAYS.find(([one]) => one.test(kind)) ?? []
      return say ? line.replace(/<a:buAutoNum\b[^>]*>/, `<a:buChar char="${say(value)}"/>`) : line
    })
  })
