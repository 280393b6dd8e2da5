import type { ContentLink } from '@/model/events'

/** What a card adds to when it has to be completed before its flow may go on. */
export interface StepCheck {
  results: { msg: string; link?: ContentLink }[]
}
/** The command with which cards are asked. */
export const BEFORE_STEP = 'beforeStepExecute'
