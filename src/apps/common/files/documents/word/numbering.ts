/*
 * Turns the automatic numbers of lists into runs of text at the head of their paragraphs. The
 * paragraphs are walked in document order, which the counting depends on: for each one its list,
 * definition and levels are found, the counters move on, the indents are merged and the pattern of
 * the level is filled in. Counters live as long as the walk and are shared through the definition,
 * while levels are read anew for each paragraph, so that what one list overrides doesn't reach
 * another.
 */
import { chineseDigits, chineseNumber } from '../numerals'
import { all, attribute, own } from '../office'
import { make } from './flatten'
import type { Styles } from './styles'
import { readable } from '../signs'

/**
 * Must run from large to small, since the first size that fits is taken. Pairs such as 9 and 4
 * spare a rule for subtraction.
 */
const ROMAN: [number, string][] = [
  ...([
    [1000, 'm'],
    [900, 'cm'],
    [500, 'd'],
    [400, 'cd'],
    [100, 'c'],
    [90, 'xc'],
    [50, 'l'],
  ] as [number, string][]),
  ...([
    [40, 'xl'],
    [10, 'x'],
    [9, 'ix'],
    [5, 'v'],
    [4, 'iv'],
    [1, 'i'],
  ] as [number, string][]),
]
/**
 * 14 gives x and leaves 4, which gives iv: xiv. At 0 no size fits, and the empty text ends the
 * recursion.
 */
function roman(value: number): string {
  const [size, sign] = ROMAN.find(([size]) => size <= value) ?? []
  return size ? sign + roman(value - size) : ''
}
/** a to z, then aa to zz. */
const letters = (value: number) => String.fromCharCode(97 + ((value - 1) % 26)).repeat(Math.ceil(value / 26))
/**
 * 1 is U+2460 and 20 is U+2473; the signs in a ring don't run on from there, so 21 is written in
 * digits.
 */
const circled = (value: number) => (value <= 20 ? String.fromCodePoint(0x245f + value) : String(value))
/**
 * Starts over behind the last sign: of ten signs, 11 takes the first again.
 */
const row = (signs: string) => (value: number) => [...signs][(value - 1) % signs.length]!

/** How lists count in the papers of offices; all others count in plain numbers. */
const WAYS: Record<string, (value: number) => string> = {
  none: () => '',
  numberInDash: value => `- ${value} -`,
  lowerLetter: letters,
  upperLetter: value => letters(value).toUpperCase(),
  lowerRoman: roman,
  upperRoman: value => roman(value).toUpperCase(),
  decimalZero: value => String(value).padStart(2, '0'),
  decimalEnclosedCircle: circled,
  decimalEnclosedCircleChinese: circled,
  decimalEnclosedParen: value => (value <= 20 ? String.fromCodePoint(0x2473 + value) : `(${value})`),
  decimalEnclosedFullstop: value => (value <= 20 ? String.fromCodePoint(0x2487 + value) : `${value}.`),
  decimalFullWidth: value => chineseDigits(String(value), '０１２３４５６７８９'),
  chineseLegalSimplified: value => chineseNumber(value, true),
  ideographLegalTraditional: value => chineseNumber(value, true),
  ideographDigital: value => chineseDigits(String(value)),
  taiwaneseDigital: value => chineseDigits(String(value)),
  ideographTraditional: row('甲乙丙丁戊己庚辛壬癸'),
  ideographZodiac: row('子丑寅卯辰巳午未申酉戌亥'),
  ...Object.fromEntries(
    [
      'chineseCounting',
      'chineseCountingThousand',
      'japaneseCounting',
      'taiwaneseCounting',
      'taiwaneseCountingThousand',
    ].map(name => [name, (value: number) => chineseNumber(value)]),
  ),
}
/** A number as a list or a page's foot says it. */
export const numeral = (value: number, format: string) =>
  value > 0 ? (WAYS[format]?.(value) ?? String(value)) : String(value)

interface Level {
  start: number
  format: string
  text: string
  /** its own number and those above are plain ones */
  isLegal: boolean
  /** the level whose next number begins this one anew; 0 for none */
  restart?: number
  element?: Element
}
const levelOf = (element: Element): Level => ({
  start: Number(attribute(own(element, 'start')) ?? 1),
  format: attribute(own(element, 'numFmt')) ?? 'decimal',
  text: attribute(own(element, 'lvlText')) ?? '',
  isLegal: !!own(element, 'isLgl'),
  restart: own(element, 'lvlRestart') && Number(attribute(own(element, 'lvlRestart'))),
  element,
})

/** Indents that a paragraph has besides those of its list: each side counts for itself. */
function mergeIndent(paragraph: Element, properties: Element, indent: Element) {
  const direct = own(properties, 'ind')
  const merged = paragraph.ownerDocument.importNode(indent, true)
  // A first line is either indented or hanging, so one given by the paragraph, even "0", drives
  // out both kinds from the list. List left 720 hanging 360 with firstLine 200 gives left 720
  // firstLine 200.
  const hasLine = direct && (attribute(direct, 'firstLine') || attribute(direct, 'hanging'))
  if (hasLine)
    for (const { localName, name } of [...merged.attributes])
      if (/^(firstLine|hanging)/.test(localName)) merged.removeAttribute(name)
  for (const { name, namespaceURI, value } of direct?.attributes ?? []) merged.setAttributeNS(namespaceURI, name, value)
  direct?.remove()
  properties.append(merged)
  return merged
}

/** What a number looks like: as the paragraph's end, and as its list says. */
function lookOf(properties: Element, level: Level, room: string) {
  const look = make(properties, 'rPr', {}, make(properties, 'rStyle', { val: `label-${room}` }))
  // The level comes first and a setting already there isn't added again, so the level wins over
  // the paragraph's end.
  for (const from of [own(level.element, 'rPr'), own(properties, 'rPr')])
    for (const one of from?.children ?? [])
      if (!/^(rStyle|rFonts|u|ins|del|vanish|strike|highlight)$/.test(one.localName) && !own(look, one.localName))
        look.append(properties.ownerDocument.importNode(one, true))
  return look
}

/**
 * Writes the numbers of lists as texts. Lists of one definition count on, whatever they are called, until one begins anew:
 * a clause is quoted by its number, and browsers count otherwise.
 */
export function writeNumbers(body: Document, styles: Styles, numbering?: Document): void {
  const byId = (tree: Document | undefined, name: string, id: string) =>
    new Map(tree ? all(tree, name).map(one => [attribute(one, id) ?? '', one]) : [])
  const [lists, definitions] = [byId(numbering, 'num', 'numId'), byId(numbering, 'abstractNum', 'abstractNumId')]

  /** A list is named by the paragraph or by one of its styles; that one's own indent then holds. */
  function listOf(paragraph: Element) {
    const direct = own(paragraph, 'pPr', 'numPr')
    const found = { id: attribute(own(direct, 'numId')), level: attribute(own(direct, 'ilvl')), isIndented: false }
    // An id of "0" ends the search as well, so a paragraph can refuse the list of its style:
    // without a list of that id it finds no definition and gets no number.
    if (found.id) return found
    for (const style of styles.of(paragraph)) {
      const given = own(style, 'pPr', 'numPr')
      // Counts only styles up to the one that names the list, since the loop stops there.
      found.isIndented ||= !!own(style, 'pPr', 'ind')
      found.id = attribute(own(given, 'numId'))
      if (!found.id) continue
      // which level a style stands for, its list says
      found.level ??= levelNamed(found.id, attribute(style, 'styleId')) ?? attribute(own(given, 'ilvl'))
      break
    }
    return found
  }
  const definitionOf = (id: string, depth = 0): Element | undefined => {
    const found = definitions.get(attribute(own(lists.get(id), 'abstractNumId')) ?? '')
    // some are only a link to a style that names the real one
    const link = attribute(own(found, 'numStyleLink'))
    const next = link && attribute(own(styles.byId.get(link), 'pPr', 'numPr', 'numId'))
    // The depth keeps links that lead back to each other from running forever.
    return next && depth < 5 ? definitionOf(next, depth + 1) : found
  }
  const levelNamed = (id: string, style?: string) =>
    attribute(
      all(definitionOf(id) ?? body, 'lvl').find(one => attribute(own(one, 'pStyle')) === style),
      'ilvl',
    )

  const counts = new Map<Element, (number | undefined)[]>()
  const met = new Set<string>()
  for (const paragraph of all(body, 'p')) {
    const properties = own(paragraph, 'pPr') ?? make(paragraph, 'pPr')
    if (!properties.parentElement) paragraph.prepend(properties)
    const { id, level: depth = '0', isIndented } = listOf(paragraph)
    // Removed only once it has been read, and also when no definition is found.
    own(properties, 'numPr')?.remove()
    const definition = id && definitionOf(id)
    if (!definition) continue
    const levels: Level[] = []
    for (const one of all(definition, 'lvl')) levels[Number(attribute(one, 'ilvl'))] = levelOf(one)
    const count = counts.get(definition) ?? []
    counts.set(definition, count)
    for (const change of all(lists.get(id)!, 'lvlOverride')) {
      const at = Number(attribute(change, 'ilvl'))
      const other = own(change, 'lvl')
      if (other) levels[at] = levelOf(other)
      const start = own(change, 'startOverride')
      // One less than the start, since the count goes up below: 5 is stored as 4 and written as 5.
      // Only the first paragraph of a list id does this, or each one would begin anew.
      if (start && !met.has(id)) count[at] = Number(attribute(start)) - 1
    }
    met.add(id)
    const at = Number(depth)
    const level = levels[at]
    if (!level) continue
    count[at] = (count[at] ?? level.start - 1) + 1
    for (let below = at + 1; below < count.length; below++) {
      const restart = levels[below]?.restart
      // Without a setting, any higher level begins this one anew. The setting counts levels from 1
      // and `at` from 0: with 1, a number on the first level resets it, but one on the second
      // doesn't.
      if (restart === undefined || (restart > 0 && at < restart)) count[below] = undefined
    }
    // Levels that were skipped stand at their start, and keep it: the next number there goes on
    // from it.
    for (let above = 0; above < at; above++) count[above] ??= levels[above]?.start ?? 1

    const indent = own(level.element, 'pPr', 'ind')
    const merged = indent && !isIndented ? mergeIndent(paragraph, properties, indent) : own(properties, 'ind')
    const font = attribute(own(level.element, 'rPr', 'rFonts'), 'ascii')
    const text =
      level.format === 'bullet'
        ? readable(level.text, font)
        : level.text.replace(/%(\d)/g, (_, digit) => {
            // Patterns count levels from 1: with counts 2 and 3, "%1.%2" becomes "2.3".
            const other = Number(digit) - 1
            const format = levels[other]?.format ?? 'decimal'
            return numeral(count[other] ?? 1, level.isLegal && format !== 'none' ? 'decimal' : format)
          })
    // Comes after the counting and the indents, so a level without text still moves its number on.
    if (!text) continue
    const suffix = attribute(own(level.element, 'suff')) ?? 'tab'
    // The hanging width ends up in the name of the label's style, as in label-360.
    const room = suffix === 'tab' ? (attribute(merged, 'hanging') ?? '0') : 'none'
    const said = make(paragraph, 't', {}, suffix === 'nothing' ? text : `${text}${suffix === 'space' ? ' ' : '\u2002'}`)
    // Properties stay first in the paragraph, and the number stands right behind them, before the
    // words.
    properties.after(make(paragraph, 'r', {}, lookOf(properties, level, room), said))
  }
}
