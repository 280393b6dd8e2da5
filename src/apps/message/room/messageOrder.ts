import type { Message } from '@/model/messages'
import { getBeingId } from '@/model/objects'

export const sameMessage = (one: Pick<Message, 'idCode'>) => (other: Pick<Message, 'idCode'>) =>
  getBeingId(one) === getBeingId(other)

/** Both lists in the room's order. What comes later replaces what is known: it may have been recalled since. */
export function merged(known: Message[], added: Message[]): Message[] {
  const all = new Map([...known, ...added].map(message => [getBeingId(message), message]))
  return [...all.values()].sort((one, two) => one.idx - two.idx)
}

/** A message in its new state, also where others quote it. */
export const replacedBy = (message: Message) => (known: Message) => {
  if (sameMessage(message)(known)) return message
  const { preMessage } = known
  return preMessage && sameMessage(message)(preMessage) ? { ...known, preMessage: message } : known
}
