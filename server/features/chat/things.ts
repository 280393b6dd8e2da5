import type { TopEvent } from '@/model/messages'
import { queryThing, ThingClass, type ThingCard } from '@/model/things'
import { answer, refuse } from '../../answers'
import { eventRow, moreOf, Role, roleIn } from '../events/access'
import { eventReader } from '../events/eventReader'
import type { EventRow } from '../events/tables'
import { contentOf, messageRow } from './records'
import { roomFor } from './rooms'
import { thingOf } from './tables'

/** An event as people talk about it. */
export function topEvent(reader: ReturnType<typeof eventReader>, event: EventRow): TopEvent {
  const { text, attachments } = moreOf(event)
  const { idCode, classCodes, title, creator, createTime } = reader.self(event)
  const members = reader.members(idCode).map(({ user, classCodes: roles }) => ({ name: user.name, classCodes: roles }))
  return { idCode, classCodes, title, creator, createTime, content: { text, attachments }, members }
}

const cards: Record<ThingClass, ThingCard> = {
  [ThingClass.Task]: { viewCode: 'FrmTask' },
  [ThingClass.Feedback]: { viewCode: 'FrmFeedback' },
  [ThingClass.Schedule]: { viewCode: 'FrmSchedule', impl: { viewCode: 'FrmScheduleImPublishedCard' } },
}

/** The event may be closed to somebody who reads the message: he has its words then. */
answer(queryThing, call => {
  const message = messageRow(call, call.vars.idCode)
  if (!message) refuse('消息不存在', 'message.notFound')
  roomFor(call, { idCode: message.topic })
  const thing = message.state ? undefined : thingOf(message)
  const event = eventRow(call.server, thing?.event)
  if (!thing || !event || roleIn(call, event) === Role.none) return []
  const shown = topEvent(eventReader(call), event)
  const content = thing.classCode === ThingClass.Feedback ? contentOf(call, message.content) : shown.content
  return [
    {
      ...shown,
      content: { ...content, name: event.title },
      startTime: event.startTime ?? undefined,
      _rule: { 'sov-v': { outputs: [cards[thing.classCode]] } },
    },
  ]
})
