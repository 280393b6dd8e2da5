import { EventClass } from '@/model/eventClasses'
import { SHARE } from '@/model/shares'
import { eventRow } from '../features/events/access'
import { shareEventRow, sharePerson } from '../features/people/shares'
import type { TeamServer } from '../teamServer'
import { userOf } from '../users'
import { demoId } from './ids'
import { personId } from './people'

/** What the codes lead to: a project, and a partner. */
export const sharedEvent = '官网与小程序改版'
const sharedPerson = '李晓明'

export const shareId = (name: string) => demoId(SHARE, name)

export function addShares(server: TeamServer) {
  const event = eventRow(server, demoId(EventClass.Event, sharedEvent))!
  shareEventRow(server, userOf(server, event.creator)!, event, { idCode: shareId(sharedEvent) })
  sharePerson(server, userOf(server, personId(sharedPerson))!, { idCode: shareId(sharedPerson) })
}
