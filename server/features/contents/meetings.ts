import { ContentClass, EventClass } from '../../../src/model/eventClasses'
import * as codes from '../../../src/model/meetings'
import { answer } from '../../answers'
import { eventRow } from '../events/eventsAccess'
import { addableKind } from '../events/eventsAdding'
import { itemsOf } from '../events/eventsItemRecords'
import { addEventItem } from '../events/eventsItems'
import { addContent } from '../events/eventsWrite'

addableKind(
  ContentClass.MeetingList,
  { title: '会议', icon: 'ea06', viewPath: 'apps/durationevent/cards/CtlMeetingListContent' },
  { name: '会议', order: 40 },
)

answer(codes.queryMeetings, call => {
  const { items, ...list } = itemsOf(call, call.vars)
  const timed = items.map(({ event, ...item }): codes.MeetingItem => {
    const { startTime, endTime } = eventRow(call.server, event?.idCode) ?? {}
    return { ...item, event: event && { ...event, startTime, endTime } }
  })
  return [{ ...list, items: timed }]
})
const addItem = addEventItem('kelbo.meeting.content.MeetingItem', EventClass.Meeting)
/** Whoever makes a meeting says next when it is. */
answer(codes.addMeeting, call => {
  const item = addItem(call)
  addContent(call.server, {
    event: item.event!.idCode,
    kind: ContentClass.Schedule,
    title: '时间',
    creator: call.user.idCode,
  })
  return item
})
