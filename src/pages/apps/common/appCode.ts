const ADDRESS = /^[\w@\-.~:/%?#[\]!$&'*+,;=]+$/

/** A host with a dot in it and something behind, with or without a scheme. Takes the same short time for any text. */
export function isWebAddress(text: string): boolean {
  const address = text.replace(/^https?:\/\//, '')
  const host = /^[\w.-]*/.exec(address)![0]
  const dot = host.indexOf('.', 1)
  return ADDRESS.test(address) && dot > 0 && dot + 1 < host.length && address.length >= dot + 3
}

export interface AppCode {
  kind: 'event' | 'login' | 'link'
  value: string
}

const keys = [
  // an event's id
  ['e=', 'event'],
  // the login that a web page asks for
  ['l=', 'login'],
] as const

/**
 * What a QR text means. The app's own begin with its download address; the first of the keys that stands anywhere in it
 * counts, and its value runs to the end.
 */
export function appCode(text: string, downloadUrl: string): AppCode | undefined {
  if (!downloadUrl || !text.startsWith(downloadUrl))
    return isWebAddress(text) ? { kind: 'link', value: text } : undefined
  const found = keys.find(([key]) => text.includes(key))
  return found && { kind: found[1], value: text.slice(text.indexOf(found[0]) + found[0].length) }
}
