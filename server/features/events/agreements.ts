import { queryAgreements } from '@/model/eventCodes'
import { answer } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { eventFor, eventRow } from './access'
import { whenDeleted, type Deletion } from './deletions'
import { linkFor } from './links'
import { eventsIn } from './places'

/** What people have signed, or are asked about, and what goes with its event. */
interface Agreement {
  idCode: string
  /** "签约" */
  name: string
  /** what it is about */
  title: string
  people: string[]
}
type Find = (server: TeamServer, deletion: Deletion) => Agreement[]
const finders: Find[] = []
export const agreements = (find: Find) => void finders.push(find)

/** In one order, whichever feature loads first. */
const agreementsIn = (server: TeamServer, deletion: Deletion) =>
  finders.flatMap(find => find(server, deletion)).sort((one, other) => (one.name < other.name ? -1 : 1))

whenDeleted((server, deletion) =>
  agreementsIn(server, deletion).flatMap(({ name, title, people }) =>
    people.map(user => ({ user, title: `${name}已删除：${title}` })),
  ),
)

/** For who is about to delete an event or a content. He knows what he deletes itself. */
answer(queryAgreements, call => {
  const { server, object, user } = call
  const link = eventRow(server, object.idCode) ? undefined : linkFor(call, object).link
  const events = link ? eventsIn(server, link) : [eventFor(call, object).row]
  const deletion = { events: events.map(({ idCode }) => idCode), content: link?.content, by: user.idCode }
  const counts = new Map<string, number>()
  for (const { idCode, name } of agreementsIn(server, deletion))
    if (idCode !== object.idCode) counts.set(name, (counts.get(name) ?? 0) + 1)
  return [...counts].map(([name, count]) => ({ name, count }))
})
