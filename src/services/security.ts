import DOMPurify from 'dompurify'

/** Schemes that run code or carry a page of their own. Browsers skip white space and control characters in them. */
const activeScheme = /^(javascript|vbscript|data|blob):/i
const hasTag = /<[a-z!/?]/i

/** A style sheet would change the whole app's look, and fields could ask for a password in its name. */
const FORBIDDEN = { FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select'] }

/**
 * Cleaning of foreign text. Not part of `$utils`, so that the login page doesn't load the HTML cleaner.
 * `sanitize` cleans HTML and addresses before they are shown or opened, `sanitizeSQL` search words before they are sent.
 */
export const $securityUtils = {
  sanitizeSQL: (text?: string | null) => (text ? text.replace(/['";\\]/g, '') : ''),
  sanitize(text?: string | null) {
    if (!text) return ''
    try {
      if (activeScheme.test(text.replace(/[\u0000-\u0020]/g, ''))) return ''
      // plain texts and addresses stay as typed: the HTML cleaner would write "&amp;" into them
      return hasTag.test(text) ? DOMPurify.sanitize(text, FORBIDDEN) : text
    } catch (error) {
      console.error('消毒出错', error)
      return ''
    }
  },
}
