import { bff, query } from './codes'
import type { TopEvent } from './messages'

/** Messages that are a thing and not words: a task for somebody, what he hands in for it, a date. */
export const ThingClass = {
  Task: 'morvane.task.MessageTask',
  Feedback: 'morvane.task.MessageFeedback',
  Schedule: 'morvane.schedule.MessageSchedule',
} as const
export type ThingClass = (typeof ThingClass)[keyof typeof ThingClass]

/** Which card shows a thing. Some cards have cards of their own. */
export interface ThingCard {
  viewCode?: string
  impl?: ThingCard
}
/** What a thing is now, for the one who asks. */
export interface ThingRecord extends TopEvent {
  content: TopEvent['content'] & { name?: string }
  startTime?: string
  _rule: { 'sov-v': { outputs: ThingCard[] } }
}
/** Makes a task of a message, where its room belongs to an event. */
export const messageToSubEvent = bff('morvane.config.message.bff.messageToSubEvent')
export const queryThing = query<{ idCode: string }, ThingRecord>('morvane.query.tpl-im-one-message-rule')
