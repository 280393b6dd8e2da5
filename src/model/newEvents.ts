import { query } from './codes'

/** A kind of event that the user may begin. */
export interface NewEventKind {
  /** names what the app does to begin it */
  actionCode?: string
  title: string
  /** a line that explains it */
  content?: string
  image?: string
}
export const newEventRules = query<void, { output?: NewEventKind }>('morvane.config.rules.new-event')
