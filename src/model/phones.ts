import { halfWidth } from './signs'

/**
 * The mobile number in a text of a phone book or an invitation, where people write it with blanks, hyphens and the
 * country's code.
 */
export const mobileNumber = (text: string): string | undefined =>
  /^(?:\+?86|0086)?(1\d{10})$/.exec(halfWidth(text).replace(/[\s\p{Pd}()]/gu, ''))?.[1]
