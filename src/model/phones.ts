import { halfWidth } from './signs'

/**
 * The mobile number in a text of a phone book or an invitation, where people write it with blanks, hyphens and the
 * country's code. What is copied from an iPhone's contacts has unseen signs around it.
 */
export const mobileNumber = (text: string): string | undefined =>
  /^(?:\+?86|0086)?(1\d{10})$/.exec(halfWidth(text).replace(/[\s\p{Pd}\p{Cf}()]/gu, ''))?.[1]
