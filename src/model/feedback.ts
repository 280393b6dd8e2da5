import { bff } from './codes'
import type { Attachment } from './events'
import type { ObjectRecord } from './objects'

/** A complaint about an event, or a problem with the app. It exists before it is written, so that files have a place. */
export interface Feedback extends ObjectRecord {
  text?: string
  attachments?: Attachment[]
  /** what a complaint is about */
  topic?: { idCode: string }
}

type Written = { object: Feedback }
export const addReport = bff<{ object: object }, Feedback>('kelbo.config.admin.feedback.bff.report.add')
export const addProblem = bff<{ object: object }, Feedback>('kelbo.config.admin.feedback.bff.problem.add')
export const sendReport = bff<Written>('kelbo.config.admin.feedback.bff.report.set')
export const sendProblem = bff<Written>('kelbo.config.admin.feedback.bff.problem.set')
export const deleteFeedback = bff<void>('kelbo.config.admin.feedback.bff.feedback.del')
