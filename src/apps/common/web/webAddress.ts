const hasScheme = /^[a-z][a-z\d+.-]*:(?!\d)/i

/**
 * What a frame may load of a link as somebody typed it: web addresses and the app's own pages. Anything else, such as a
 * script address, would run inside the app.
 */
export function webAddress(link: string, appRoot?: string): string | undefined {
  const text = link.trim()
  const full = hasScheme.test(text) ? text : `https://${text.replace(/^\/\//, '')}`
  try {
    const { href } = new URL(full)
    return /^https?:/.test(href) || (appRoot && href.startsWith(appRoot)) ? href : undefined
  } catch {
    return undefined
  }
}
