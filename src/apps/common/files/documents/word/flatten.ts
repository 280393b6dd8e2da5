import { all, attribute, isOn, own } from '../office'
import { readable } from '../signs'

/** A text that says which page it stands on, until the pages are known. */
export const [PAGE, PAGES] = ['\ufdd0', '\ufdd1']

export function make(
  like: Element,
  name: string,
  attributes: Record<string, string> = {},
  ...inside: (Node | string)[]
) {
  const made = like.ownerDocument.createElementNS(like.namespaceURI, `w:${name}`)
  for (const [key, given] of Object.entries(attributes)) made.setAttributeNS(like.namespaceURI, `w:${key}`, given)
  made.append(...inside)
  return made
}

/** The reader of texts knows nothing inside these, and would leave it out. */
const WRAPPERS = [
  'smartTag',
  'customXml',
  'hyperlink',
  'fldSimple',
  'dir',
  'bdo',
  'sdt',
  'sdtContent',
  'rubyBase',
  'ruby',
]
const SETTINGS = /^(smartTag|customXml|sdt|sdtEnd|ruby)Pr$|^rt$/

/** Of what is offered in several ways, the one is taken that is drawn here. */
function choose(tree: Document) {
  for (const offered of all(tree, 'AlternateContent')) {
    if (!offered.isConnected) continue
    const [choice, fallback] = [own(offered, 'Choice'), own(offered, 'Fallback')]
    const isFar =
      offered.parentElement?.localName === 'pic' || /^(am3d|aink|wpi)$/.test(attribute(choice, 'Requires') ?? '')
    offered.replaceWith(...((isFar ? fallback : choice) ?? fallback ?? offered).children)
  }
}

function rename(element: Element, name: string) {
  const made = element.ownerDocument.createElementNS(element.namespaceURI, `w:${name}`)
  for (const { name, namespaceURI, value } of element.attributes) made.setAttributeNS(namespaceURI, name, value)
  made.append(...element.childNodes)
  element.replaceWith(made)
}

/** A field tells what it shows last; only page numbers follow from the page. */
function resolveFields(tree: Document) {
  interface Field {
    code: string
    isShown: boolean
    isTicked?: boolean
  }
  const open: Field[] = []
  const said = (code: string) => (/^\s*PAGE\b/i.test(code) ? PAGE : /^\s*(NUM|SECTION)PAGES\b/i.test(code) ? PAGES : '')
  for (const run of all(tree, 'r')) {
    for (const part of [...run.children]) {
      const field = open.at(-1)
      if (part.localName === 'fldChar') {
        const type = attribute(part, 'fldCharType')
        if (type === 'begin') {
          const box = own(part, 'ffData', 'checkBox')
          open.push({ code: '', isShown: false, isTicked: box && isOn(own(box, 'checked') ?? own(box, 'default')) })
          if (!box) part.remove()
          else part.replaceWith(make(run, 't', {}, open.at(-1)!.isTicked ? '☑' : '☐'))
          continue
        }
        // inside another field's code nothing is shown
        const text = open.slice(0, -1).every(({ isShown }) => isShown) && field && said(field.code)
        if (text && (type === 'separate' || !field.isShown)) part.before(make(run, 't', {}, text))
        // enclosed letters have no other text than their code
        const [, ring, inside] = (type === 'end' && /^\s*EQ\s*\\o\\ac\s*\((.)[,;](.+)\)/i.exec(field?.code ?? '')) || []
        if (ring && inside) part.before(make(run, 't', {}, enclosed(inside)))
        if (type === 'separate' && field) field.isShown = true
        else if (type === 'end') open.pop()
        part.remove()
      } else if (part.localName === 'instrText') {
        if (field) field.code += part.textContent
        part.remove()
      } else if (field && part.localName !== 'rPr' && (!field.isShown || said(field.code))) part.remove()
    }
  }
}
const enclosed = (text: string) => {
  const value = Number(text)
  return value >= 1 && value <= 20 ? String.fromCodePoint(0x245f + value) : text
}

/** Writes a part in the few ways that are read rightly. */
export function flatten(tree: Document): void {
  choose(tree)
  for (const field of all(tree, 'fldSimple')) {
    const code = attribute(field, 'instr') ?? ''
    const text = /^\s*PAGE\b/i.test(code) ? PAGE : /^\s*NUMPAGES\b/i.test(code) ? PAGES : undefined
    if (text) field.replaceChildren(make(field, 'r', {}, make(field, 't', {}, text)))
  }
  for (const name of WRAPPERS)
    for (const wrapper of all(tree, name))
      wrapper.replaceWith(...[...wrapper.children].filter(({ localName }) => !SETTINGS.test(localName)))
  // the letters below pinyin were runs in a run
  for (const inner of all(tree, 'r'))
    if (inner.parentElement?.localName === 'r')
      inner.replaceWith(...[...inner.children].filter(({ localName }) => localName !== 'rPr'))
  for (const moved of all(tree, 'moveTo')) rename(moved, 'ins')
  for (const moved of all(tree, 'moveFrom')) rename(moved, 'del')
  for (const mark of ['bookmarkStart', 'bookmarkEnd', 'proofErr']) for (const one of all(tree, mark)) one.remove()
  resolveFields(tree)
  for (const tab of all(tree, 'ptab')) tab.replaceWith(make(tab, 'tab'))
  for (const line of all(tree, 'cr')) line.replaceWith(make(line, 'br'))
  for (const sign of all(tree, 'noBreakHyphen')) sign.replaceWith(make(sign, 't', {}, '-'))
  for (const line of all(tree, 'dstrike')) rename(line, 'strike')
  // a heading that is spread over its line
  for (const side of all(tree, 'jc'))
    if (attribute(side) === 'distribute') {
      const isShort = (side.closest('p')?.textContent.length ?? 0) < 30
      side.setAttributeNS(side.namespaceURI, 'w:val', isShort ? 'center' : 'both')
    }
  // narrow letters keep their words in one line when they are smaller
  for (const scale of all(tree, 'w')) {
    const [share, size] = [Number(attribute(scale) ?? 100) / 100, own(scale.parentElement!, 'sz')]
    if (share < 1 && size)
      size.setAttributeNS(size.namespaceURI, 'w:val', String(Math.round(Number(attribute(size)) * share)))
  }
  // what is raised is drawn twice, and a note counted twice then
  for (const name of ['footnoteReference', 'endnoteReference'])
    for (const note of all(tree, name)) {
      const run = note.parentElement!
      own(run, 'rPr')?.remove()
      run.prepend(make(run, 'rPr', {}, make(run, 'rStyle', { val: name })))
    }
  for (const sign of all(tree, 'sym')) {
    const letter = String.fromCharCode(parseInt(attribute(sign, 'char') ?? '0', 16))
    sign.replaceWith(make(sign, 't', {}, readable(letter, attribute(sign, 'font'))))
  }
  for (const text of all(tree, 't')) {
    const fonts = own(text.parentElement!, 'rPr', 'rFonts')
    const said = readable(text.textContent, attribute(fonts, 'ascii'))
    if (said !== text.textContent) text.textContent = said
  }
}
