/**
 * Turns the text of a .vcf file into names with their numbers. Broken lines are joined first; then
 * each line is matched by itself, BEGIN opens a person and the properties after it fill the latest
 * one. Other lines, and those before the first BEGIN, are passed over.
 */
export interface PhoneBookEntry {
  name: string
  numbers: string[]
}

/** Older phones write names as bytes, and go on in the next line behind a "=". */
const ENCODED = /^[^:\r\n]*QUOTED-PRINTABLE[^:\r\n]*:(?:.*=\r?\n)*.*$/gim
const PROPERTY = /^(?:[\w-]+\.)?(BEGIN|FN|N|TEL)((?:;[^:]*)?):(.*)$/i

/**
 * A percent sign is escaped first so that it survives: "5%=20" becomes "5%25%20" and then "5% ".
 * Bytes that aren't valid UTF-8 make the decoding throw, and the value stays as written.
 */
function decoded(value: string) {
  try {
    return decodeURIComponent(value.replaceAll('%', '%25').replace(/=([\dA-F]{2})/gi, '%$1'))
  } catch {
    return value
  }
}

/** The people of a .vcf file. */
export function readVCards(text: string): PhoneBookEntry[] {
  const people: PhoneBookEntry[] = []
  // Only encoded properties lose a "=" at the line's end, since base64 may end in one too. This
  // comes before the unfolding, which would remove the line break and leave the "=" inside the
  // value.
  const lines = text
    .replace(ENCODED, property => property.replace(/=\r?\n/g, ''))
    .replace(/\r?\n[ \t]/g, '')
    .split(/\r?\n/)
  for (const line of lines) {
    const [, property = '', parameters = '', raw = ''] = PROPERTY.exec(line) ?? []
    const value = (/QUOTED-PRINTABLE/i.test(parameters) ? decoded(raw) : raw).trim()
    const person = people.at(-1)
    if (/^BEGIN$/i.test(property)) people.push({ name: '', numbers: [] })
    else if (!person) continue
    else if (/^FN$/i.test(property)) person.name = value.replace(/\\(.)/g, '$1')
    // family name, given name, …
    else if (/^N$/i.test(property)) person.name ||= value.split(';').slice(0, 2).join('')
    else if (/^TEL$/i.test(property)) person.numbers.push(value.replace(/^tel:/i, ''))
  }
  return people
}
