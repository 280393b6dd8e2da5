import { Visibility } from '@/model/eventClasses'
import type { TeamServer } from '../../teamServer'
import { peopleOf, seenByAll, type Seen } from './visibility'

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
