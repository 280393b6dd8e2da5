import type { FileEntry } from '@/components/attachments/options'
import { actionSheet } from '@/kit/voices'
import type { Message } from '@/model/messages'
import { copyMessage } from '../room/actions'

/** All that can be done with a message outside its room. */
export async function offerCopy(message: Message, ofFile: FileEntry[] = []) {
  const copy = { name: '复制', run: () => copyMessage({ object: message }) }
  const entries = [...ofFile, ...(message.content.text ? [copy] : [])]
  if (entries.length) await entries[await actionSheet({ items: entries.map(({ name }) => name) })]?.run()
}
