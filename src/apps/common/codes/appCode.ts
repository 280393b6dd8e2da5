import { isWebLink } from '@/components/webLink'
import { webAddress } from '../web/webAddress'

/** With a scheme there is no doubt, whatever signs follow. */
const isWebAddress = (text: string) => /^\s*https?:\/\//i.test(text) || isWebLink(text)

export interface AppCode {
  kind: 'partner' | 'event' | 'share' | 'login' | 'link'
  value: string
}

/** In the order in which they are looked for. */
const keys = [
  // somebody's phone number
  ['r=', 'partner'],
  // an event's id
  ['e=', 'event'],
  // an invitation's code
  ['s=', 'share'],
  // the login that a web page asks for
  ['l=', 'login'],
] as const

/** Whoever writes addresses may escape the signs of an id. */
function plain(value: string) {
  try {
    return decodeURIComponent(value)
  } catch {
    return value
  }
}

/**
 * What a QR text means. The app's own begin with one of its addresses; the first of the keys that stands anywhere in it
 * counts, and its value runs to the end.
 */
export function appCode(text: string, addresses: string[]): AppCode | undefined {
  if (!addresses.some(address => text.startsWith(address))) {
    const address = isWebAddress(text) && webAddress(text)
    return address ? { kind: 'link', value: address } : undefined
  }
  const found = keys.find(([key]) => text.includes(key))
  return found && { kind: found[1], value: plain(text.slice(text.indexOf(found[0]) + found[0].length)) }
}
