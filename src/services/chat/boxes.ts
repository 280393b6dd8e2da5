import { previewLine, stateLine } from '@/model/messageLines'
import type { Inbox, Message, Topic } from '@/model/messages'
import { getBeingId } from '@/model/objects'

/** The user's rooms as his list shows them, newest first. */
interface Boxes {
  boxes: Inbox[]
  topped: Inbox[]
  newCount: number
}

type Room = Pick<Topic, 'idCode'>

/** The list in which a room stands, and where. */
function find({ boxes, topped }: Boxes, room: Room) {
  for (const list of [topped, boxes]) {
    const place = list.findIndex(({ topic }) => getBeingId(topic) === getBeingId(room))
    if (place >= 0) return { list, place, box: list[place]! }
  }
}

/**
 * Brings a room up to date with a message that the server has just told of. False for a room that isn't in the list, and
 * for what may be counted there already: an answer can overtake it.
 */
export function takeMessage(known: Boxes, message: Message, reader: string): boolean {
  const found = find(known, message.topic)
  if (!found) return false
  const { list, place, box } = found
  const [isMine, time = ''] = [message.creator?.idCode === reader, message.createTime]
  if (!isMine && !stateLine(message, isMine)) {
    if (message.idx <= (box.last ?? 0)) return false
    box.newCount++
    known.newCount++
  }
  // one's own comes with the answer to its sending, too, and others may have written since
  if (time < (box.lastModifyTime ?? '')) return true
  Object.assign(box, { content: previewLine(message, isMine, !!box.other), lastModifyTime: time, last: message.idx })
  list.splice(place, 1)
  list.unshift(box)
  return true
}

/** Whoever reads in the midst of a room leaves some unread. False for a room that isn't in the list. */
export function takeRead(known: Boxes, room: Room, left = 0): boolean {
  const box = find(known, room)?.box
  if (!box) return false
  known.newCount = Math.max(0, known.newCount - box.newCount + left)
  box.newCount = left
  return true
}
