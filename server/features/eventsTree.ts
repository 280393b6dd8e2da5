import * as codes from '../../src/model/eventCodes'
import { answer, type Call } from '../answers'
import { eventFor, IS_WORK, Role, roleIn } from './eventsAccess'
import { eventReader } from './eventsDepths'
import { linksOf } from './eventsLinks'
import { VISIBLE } from './eventsLists'
import type { EventRow } from './eventsTables'

/** An event with its next level, as the structure map draws it. */
function node(call: Call, row: EventRow, role: Role) {
  const contentLinks = linksOf(call, row, role)
  return { ...eventReader(call).cards([row]).get(row.idCode)!, contentLinks, contentLinksCount: contentLinks.length }
}

answer(codes.queryEventForTree, call => {
  const { row, role } = eventFor(call, call.vars)
  return [node(call, row, role)]
})

answer(codes.queryEventsForTree, call =>
  call.db
    .all<EventRow>(
      `SELECT * FROM events WHERE parent IS NULL AND finished = 0 AND ${VISIBLE} AND ${IS_WORK} ORDER BY changedAt DESC LIMIT 100`,
      call.user.idCode,
    )
    .map(row => node(call, row, roleIn(call, row))),
)
