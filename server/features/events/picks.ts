import { EventClass } from '@/model/eventClasses'
import { triggers } from '../../db'

/** What somebody is to carry out: a task, and a date that stands below another event. `of` names the table in a join. */
export const isTask = (of = '') => `(${of}purpose IN ('${EventClass.Task}', '${EventClass.Meeting}')
  OR (${of}parent IS NOT NULL AND ${of}purpose IN ('${EventClass.Memo}', '${EventClass.Conference}')))`

/** Whoever carries a task out has it to do; without such a person its owner has. */
export const CARRIES = `(mine.executor = 1 OR (mine.owner = 1 AND NOT EXISTS
  (SELECT 1 FROM eventMembers AS other WHERE other.event = mine.event AND other.executor = 1)))`

/**
 * Somebody may have taken part in tens of thousands of events, and few of them are still to be done, or his to lead. So
 * these have indexes of their own, by which his are picked out before any of them is read.
 */
const picks = {
  events_to_do: `finished = 0 AND ${isTask()}`,
  events_done: `finished = 1 AND ${isTask()}`,
  events_running: `finished = 0 AND parent IS NULL AND purpose IN ('${EventClass.Project}', '${EventClass.FlowTask}')`,
  events_led: `purpose IN ('${EventClass.Project}', '${EventClass.Conference}')`,
}
for (const [index, which] of Object.entries(picks))
  triggers(`CREATE INDEX IF NOT EXISTS ${index} ON events (idCode) WHERE ${which}`)

/** Those of them in which ?1 takes part. */
export const picked = (index: keyof typeof picks) => `
  SELECT event FROM eventMembers CROSS JOIN events INDEXED BY ${index} ON events.idCode = event
  WHERE user = ?1 AND ${picks[index]}`
