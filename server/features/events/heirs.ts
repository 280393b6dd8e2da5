import { Visibility } from '@/model/eventClasses'
import type { Call } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { eventRow, privatePlace, Role, roleIn } from './access'
import type { EventRow } from './tables'
import { peopleOf, seenByAll, visibilityOf, type Seen } from './visibility'

/**
 * Whatever takes a content's place, or is copied from it, is for the same people, its maker among them. One who doesn't see
 * it can't have made it, so it is the maker's then.
 */
export function heirOf(content: Seen, by = content.creator): Seen {
  const people = peopleOf(content)
  if (!people) return seenByAll(by)
  const creator = people.includes(by) ? by : content.creator
  const others = people.filter(person => person !== creator)
  return {
    creator,
    isPrivate: others.length ? Visibility.WhiteList : Visibility.Private,
    whiteList: JSON.stringify(others),
  }
}

/**
 * For whom its maker leaves something in an event. Who belongs there by its project alone isn't offered among the event's
 * members, so nobody has taken him off the list.
 */
export function chosenReaders(
  { server, vars }: Call<Parameters<typeof visibilityOf>[0]>,
  { whiteList }: Pick<Seen, 'whiteList'>,
  event: EventRow,
): ReturnType<typeof visibilityOf> {
  const [isPrivate, chosen] = visibilityOf(vars)
  if (isPrivate !== Visibility.WhiteList) return [isPrivate, chosen]
  const isMember = (user: string) =>
    server.db.get('SELECT 1 FROM eventMembers WHERE event = ? AND user = ?', event.idCode, user)
  const fromAbove = (JSON.parse(whiteList) as string[]).filter(
    idCode => !isMember(idCode) && roleIn({ server, user: { idCode } }, event) >= Role.observer,
  )
  return [isPrivate, [...new Set([...chosen, ...fromAbove])]]
}

/** The private contents around what stands in an event, each with those who see what it holds. */
function secretsAround(server: TeamServer, event?: EventRow): [content: string, people: string[]][] {
  if (!event?.parent) return []
  const above = secretsAround(server, eventRow(server, event.parent))
  const place = privatePlace(server, event)
  if (!place) return above
  const members = server.db.all<{ user: string }>('SELECT user FROM eventMembers WHERE event = ?', event.idCode)
  return [...above, [place.content, [...peopleOf(place)!, ...members.map(({ user }) => user)]]]
}

/**
 * For whom something is that somebody brings from one event to another: what stood in a private content, however deep, for
 * him and those who saw it there.
 */
export function broughtBy(server: TeamServer, user: string, content: Seen, from: EventRow, to: EventRow): Seen {
  const around = new Set(secretsAround(server, to).map(([place]) => place))
  const left = secretsAround(server, from).filter(([place]) => !around.has(place))
  if (!left.length) return content
  const sees = (person: string) => left.every(([, people]) => people.includes(person))
  const people = [...new Set([user, ...(peopleOf(content) ?? left.at(-1)![1]).filter(sees)])]
  const creator = people.includes(content.creator) ? content.creator : user
  return { creator, isPrivate: Visibility.WhiteList, whiteList: JSON.stringify(people) }
}

/** What people said goes on in another place, for nobody who couldn't read it before. */
export function talkGoesOn({ db }: TeamServer, places: [from: string, to: string][], content: Seen) {
  const people = peopleOf(content)
  const among = JSON.stringify(people ?? [])
  const moved = JSON.stringify(places)
  if (people)
    db.run(
      `UPDATE comments SET isPrivate = ${Visibility.WhiteList}, whiteList = CASE isPrivate
         WHEN ${Visibility.Public} THEN ?2
         ELSE (SELECT json_group_array(value) FROM json_each(whiteList) WHERE value IN (SELECT value FROM json_each(?2))) END
       WHERE isPrivate <> ${Visibility.Private} AND target IN (SELECT value ->> 0 FROM json_each(?1))`,
      moved,
      among,
    )
  db.run('UPDATE comments SET target = value ->> 1 FROM json_each(?) WHERE target = value ->> 0', moved)
}
