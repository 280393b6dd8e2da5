import { media } from './media'
import { onPhone } from './phone'
import { readVCards, type PhoneBookEntry } from './vCards'

type Picker = { select(properties: string[], options: object): Promise<{ name: string[]; tel: string[] }[]> }
const picker = (globalThis.navigator as { contacts?: Picker } | undefined)?.contacts

async function fromPhone(): Promise<PhoneBookEntry[]> {
  const { Contacts } = await import('@capacitor-community/contacts')
  const { contacts } = await Contacts.getContacts({ projection: { name: true, phones: true } })
  return contacts.map(({ name, phones }) => ({
    name: name?.display ?? '',
    numbers: (phones ?? []).map(({ number }) => number ?? ''),
  }))
}

export const phoneBook = {
  /** A browser lets the user choose people himself, and only after a tap. */
  needsTap: !onPhone,
  /** Everybody in the phone's address book. In a browser who was picked there, or the people of a .vcf file. */
  async read(): Promise<PhoneBookEntry[]> {
    if (onPhone) return fromPhone()
    if (picker) {
      const people = await picker.select(['name', 'tel'], { multiple: true })
      return people.map(({ name, tel }) => ({ name: name[0] ?? '', numbers: tel }))
    }
    const [file] = await media.pick({ kind: 'file' })
    return file ? readVCards(await (await fetch(file.path)).text()) : []
  },
}
