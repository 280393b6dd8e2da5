import DOMPurify from 'dompurify'
import { PLAIN_TAGS } from '@/model/markdown'

/** Schemes that run code or carry a page of their own. Browsers skip white space and control characters in them. */
const activeScheme = /^(javascript|vbscript|data|blob):/i
const hasTag = /<[a-z!/?]/i

const words = (text: string) => text.split(/\s+/)

const PLAIN_ATTRIBUTES = words(
  'href src alt id class style width height size color face align colspan rowspan start value type data-list',
)
const PLAIN_STYLES =
  /^(color|background-color|vertical-align|float|clear|(min-|max-)?(width|height)|(font|text|letter|word|line|white|list|margin|padding|border)(-.+)?)$/
/** or escaped letters, behind which one may hide */
const ADDRESS = /(url|src|image|set)\(|\\/i

function plainStyle(text: string) {
  const { style } = document.createElement('p')
  style.cssText = text
  for (const name of Array.from(style))
    if (!PLAIN_STYLES.test(name) || ADDRESS.test(style.getPropertyValue(name))) style.removeProperty(name)
  return style.cssText
}

/** No honest text has so many tags inside each other, and reading them takes minutes. Short ones are read soon anyway. */
const MOST_DEEP = 1000
const LONG = 20_000
/** Whatever holds others; a new paragraph or cell ends the one before. */
const HOLDER = /<(\/?)(?!(?:br|hr|img|p|li|t[dhr]|tbody|thead|tfoot)\b)([a-z]\w*)/gi
function isTooDeep(html: string) {
  if (html.length < LONG) return false
  const open = new Map<string, number>()
  let depth = 0
  for (const [, end, tag] of html.matchAll(HOLDER)) {
    const name = tag!.toLowerCase()
    const before = open.get(name) ?? 0
    const now = Math.max(0, before + (end ? -1 : 1))
    open.set(name, now)
    depth += now - before
    if (depth > MOST_DEEP) return true
  }
  return false
}

/** Keeps what is listed and nothing else: browsers learn new ways of covering a page or leading away from it. */
function cleaner(classes: RegExp, tags: string[] = [], attributes: string[] = []) {
  const purify = DOMPurify()
  if (purify.isSupported)
    purify.addHook('uponSanitizeAttribute', (element, attribute) => {
      const { attrName, attrValue } = attribute
      if (attrName === 'style') attribute.attrValue = plainStyle(attrValue)
      else if (attrName === 'class')
        attribute.attrValue = words(attrValue)
          .filter(name => classes.test(name))
          .join(' ')
      // blanks at its ends belong to the code that is copied
      else if (attrName === 'data-code') attribute.attrValue = element.getAttribute(attrName)!
      else return
      attribute.keepAttr = !!attribute.attrValue
    })
  const kept = {
    ALLOWED_TAGS: ['#text', 'a', 'img', 'font', ...PLAIN_TAGS, ...tags],
    ALLOWED_ATTR: [...PLAIN_ATTRIBUTES, ...attributes],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  }
  return (text?: string | null) => {
    if (!text) return ''
    try {
      if (activeScheme.test(text.replace(/[\u0000-\u0020]/g, ''))) return ''
      if (isTooDeep(text)) return text.replace(/<[^>]*>?/g, '')
      // plain texts and addresses stay as typed: the HTML cleaner would write "&amp;" into them
      return hasTag.test(text) ? purify.sanitize(text, kept) : text
    } catch (error) {
      console.error('消毒出错', error)
      return ''
    }
  }
}

/**
 * Cleaning of foreign text. Not part of `$utils`, so that the login page doesn't load the HTML cleaner.
 * `sanitize` cleans HTML and addresses before they are shown or opened, `sanitizeDrawn` what `drawMarkdown` has made, with
 * its panels of code, and `sanitizeSQL` search words before they are sent.
 */
export const $securityUtils = {
  sanitizeSQL: (text?: string | null) => (text ? text.replace(/['";\\]/g, '') : ''),
  sanitize: cleaner(/^ql-/),
  sanitizeDrawn: cleaner(/^(code-(panel|head)|copy-btn|cursor|hljs(-.+)?)$/, ['button'], ['data-code']),
}
