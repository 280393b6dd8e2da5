const ALLOWED = /^[\w.~:/%?#[\]!$&'()*+,;=@-]+$/

/**
 * Whether a link leads to a web address as people write it, with or without its scheme: a host with a dot, and something
 * behind. One look at each character, since a cleverer pattern takes for ever over some texts.
 */
export function isWebLink(link: string): boolean {
  const address = link.replace(/^https?:\/\//, '')
  if (!ALLOWED.test(address)) return false
  const host = /^[\w.-]*/.exec(address)![0]
  const dot = address.indexOf('.', 1)
  return dot > 0 && dot + 1 < host.length && dot + 2 < address.length
}
