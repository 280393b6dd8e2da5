import { ContentClass, EventClass } from '@/model/eventClasses'
import { messageToSubEvent, ThingClass } from '@/model/things'
import { beginningOf } from '@/model/signs'
import { answer, refuse } from '../../answers'
import { eventRow, Role, roleIn } from '../events/access'
import { taskListOf } from '../contents/checkList'
import { addEventItem } from '../events/items'
import { post, roomToSpeak } from './messages'
import { contentOf, messageRow } from './records'
import { topicRow, type Caller } from './rooms'
import type { MessageRow } from './tables'

/** Words that were said among an event's people, for whoever may add tasks there. */
export function canBeTask(caller: Caller, { topic, state, thing, isPrivate, content }: MessageRow): boolean {
  const event = eventRow(caller.server, topicRow(caller, topic)?.event)
  const { text, tag, relatedTos } = contentOf(caller, content)
  const isSaid = !state && !thing && !isPrivate && !!text.trim() && !tag && !relatedTos.length
  return isSaid && !!event && roleIn(caller, event) >= Role.member
}

const addTask = addEventItem(ContentClass.SubEventItem, EventClass.Task)
const MOST_TITLE = 500

/** Those who talk there find the new task in the room too, and can hand in something for it. */
answer(messageToSubEvent, call => {
  const message = messageRow(call, call.object.idCode)
  if (!message || !canBeTask(call, message)) refuse('此消息不能转为任务', 'message.notFound')
  const { idCode: topic, event } = roomToSpeak({ ...call, object: { idCode: message.topic } })
  const title = beginningOf(contentOf(call, message.content).text.trim().replace(/\s+/g, ' '), MOST_TITLE)
  const { idCode } = taskListOf(call, eventRow(call.server, event)!)
  const item = addTask({ ...call, object: { idCode }, vars: { title } })
  post(call, { topic, content: { text: title }, thing: { classCode: ThingClass.Task, event: item.event!.idCode } })
})
