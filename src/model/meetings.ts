import { bff, query } from './codes'
import type { ItemList, ListItem } from './eventCodes'
import type { DEvent } from './events'
import type { ScheduleDays } from './scheduleDays'

export interface MeetingItem extends ListItem {
  /** `auxes` are its members' own records of it; those who take part have it in their calendars. */
  event?: DEvent & { startTime?: string | null; scheduleContent?: ScheduleDays }
}
export type MeetingList = Omit<ItemList, 'items'> & { items: MeetingItem[] }

export const queryMeetings = query<{ idCode: string }, MeetingList>('kelbo.config.meeting.content.meetingList-detail')
export const addMeeting = bff<{ title?: string }, ListItem>('kelbo.config.meeting.bff.content.meetingItem.add')
