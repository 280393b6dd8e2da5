import { decompressSync, gzipSync } from 'fflate'

const fromBase64 = (text: string) => Uint8Array.from(atob(text), char => char.charCodeAt(0))
const toBase64 = (bytes: Uint8Array) => btoa(Array.from(bytes, byte => String.fromCharCode(byte)).join(''))

/** Reads what it can: stray continuation bytes are skipped instead of becoming question marks. */
function Utf8ArrayToStr(bytes: ArrayLike<number>) {
  let text = ''
  for (let i = 0; i < bytes.length; i++) {
    const lead = bytes[i]!
    const next = () => (bytes[++i] ?? 0) & 0x3f
    if (lead < 0x80) text += String.fromCharCode(lead)
    else if (lead >= 0xc0 && lead < 0xe0) text += String.fromCharCode(((lead & 0x1f) << 6) | next())
    else if (lead >= 0xe0 && lead < 0xf0) text += String.fromCharCode(((lead & 0x0f) << 12) | (next() << 6) | next())
    else if (lead >= 0xf0 && lead < 0xf8) {
      const point = ((lead & 0x07) << 18) | (next() << 12) | (next() << 6) | next()
      if (point <= 0x10ffff) text += String.fromCodePoint(point)
    }
  }
  return text
}

const zipString = (text: string) => toBase64(gzipSync(new TextEncoder().encode(encodeURIComponent(text))))
const unzipString = (base64Text: string) => (base64Text ? Utf8ArrayToStr(decompressSync(fromBase64(base64Text))) : '')
const unzipValues = (record: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(record).map(([key, value]) => [key, typeof value === 'string' ? unzipString(value) : value]),
  )

/** Texts packed into a short printable form: gzip in Base64. Not part of `$utils`, so that only its users load it. */
export const zipUtils = { zipString, unzipString, unzipValues, Utf8ArrayToStr }
