import { currentPage, type PageHandle } from '@/kit/pages'
import type { Message } from '@/model/messages'

/** What actions do in a room that is open. */
interface OpenRoom {
  /** Brings a message into view. Undefined when the user can't read it any more. */
  locate(message: Pick<Message, 'idCode'>): Promise<Message | undefined>
  /** A tag says what kind of answer it is. */
  quote(message: Message, tag?: string): unknown
}

const NAME = 'messageRoom'
export const offerRoom = (page: PageHandle, room: OpenRoom) => void page.refs.set(NAME, room)
/** The room that an action was chosen in, else the one in front. */
export const roomOf = (sender?: PageHandle | null) => (sender ?? currentPage())?.refs.get(NAME) as OpenRoom | undefined
