import { bff, query } from './codes'
import type { ItemList, ListItem } from './eventCodes'
import type { DEvent } from './events'

export interface MeetingItem extends ListItem {
  event?: DEvent & { startTime?: string | null; endTime?: string | null }
}
export type MeetingList = Omit<ItemList, 'items'> & { items: MeetingItem[] }

export const queryMeetings = query<{ idCode: string }, MeetingList>('kelbo.config.meeting.content.meetingList-detail')
export const addMeeting = bff<{ title?: string }, ListItem>('kelbo.config.meeting.bff.content.meetingItem.add')
