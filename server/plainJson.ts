const ASCII = 0x80
/** As long as `\u5468` is. */
const ESCAPED = 6
const digits = Buffer.from('0123456789abcdef')

/**
 * A record as a phone reads it soonest. Its browser takes ten times as long for a text that isn't plain ASCII, which a
 * long list shows, so names and words are written by their numbers.
 */
export function plainJson(record: unknown): Buffer<ArrayBuffer> {
  const text = JSON.stringify(record)
  // each such sign takes two bytes or three
  const others = Buffer.byteLength(text) - text.length
  // an article would only grow
  if (!others || others > text.length / 2) return Buffer.from(text)
  const bytes = Buffer.allocUnsafe(text.length + others * (ESCAPED - 1))
  let end = 0
  for (let at = 0; at < text.length; at++) {
    const sign = text.charCodeAt(at)
    if (sign < ASCII) bytes[end++] = sign
    else {
      bytes[end++] = 0x5c
      bytes[end++] = 0x75
      for (let shift = 12; shift >= 0; shift -= 4) bytes[end++] = digits[(sign >> shift) & 15]!
    }
  }
  return bytes.subarray(0, end)
}
