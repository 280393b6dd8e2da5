const BREAKS = /[，\s]/

/** The web address in a text that was pasted or typed; empty when there is none. */
export function addressIn(text: string): string {
  const from = text.search(/http/i)
  return from < 0 ? '' : text.slice(from).split(BREAKS)[0]!
}

const SHORT = 100
export const shortAddress = (address: string) => (address.length > SHORT ? `${address.slice(0, SHORT)}...` : address)
