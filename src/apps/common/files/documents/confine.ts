/** What a style names by an address lies in the paper itself. */
const LEADS = /(url|src)\(\s*["']?(?!data:|blob:|#)|image-set\(/i

function clean(style: CSSStyleDeclaration): void {
  for (const name of [...style]) {
    const value = style.getPropertyValue(name)
    // variables are kept as they were written, and may hide an address behind escaped letters
    if (LEADS.test(value) || (name.startsWith('--') && /[\\(]/.test(value))) style.removeProperty(name)
  }
}

/**
 * A paper's styles, read as rules: those for anything around it are left out, and so is what would load something. Its
 * sender would learn who reads it, or could cover the app.
 */
export function ownStyles(text: string, selectorOf: (selector: string) => string): string {
  // what stands outside the page loads nothing yet
  const outside = document.implementation.createHTMLDocument()
  const style = outside.createElement('style')
  style.textContent = text
  outside.head.append(style)
  const own = Array.from(style.sheet!.cssRules, rule => {
    if (!(rule instanceof CSSStyleRule) || /:(host|root)|::part/i.test(rule.selectorText)) return ''
    clean(rule.style)
    return `${selectorOf(rule.selectorText)} { ${rule.style.cssText} }`
  })
  return own.join('\n')
}

/** Nothing in what was drawn runs, leads anywhere or loads anything. */
export function confine(root: ParentNode): void {
  for (const active of root.querySelectorAll('iframe, object, embed, form, script, link, style, base, meta'))
    active.remove()
  for (const element of root.querySelectorAll<HTMLElement | SVGElement>('*')) {
    if (element.hasAttribute('style')) clean(element.style)
    for (const { name, value } of [...element.attributes]) {
      const isAddress = /^(xlink:)?(href|src)$/.test(name)
      if (isAddress ? !/^(data:image\/|blob:|#)/i.test(value) : name !== 'style' && LEADS.test(value))
        element.removeAttribute(name)
    }
  }
}
