import { EventClass } from '@/model/eventClasses'
import type { Call } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { notify } from '../chat/notices'
import { IS_WORK } from './access'
import { treeOf } from './places'
import { CARRIED } from './todo'

/** Events go, with all that stands below them, or a content with those in it. */
export interface Deletion {
  events: string[]
  content?: string
  by: string
}
type Follow = (server: TeamServer, deletion: Deletion) => { user: string; title: string }[]
const followers: Follow[] = []
/** For whatever goes along with events and concerns people. Answers who hears of it, and how. */
export const whenDeleted = (follow: Follow) => void followers.push(follow)

/** Of a project all its members hear, and of tasks whoever was to carry them out. */
whenDeleted(({ db }, { events }) => {
  const gone = JSON.stringify(events)
  const members = db.all<{ user: string; title: string }>(
    `SELECT user, '项目已删除：' || title AS title FROM eventMembers JOIN events ON events.idCode = event
     WHERE event IN (SELECT value FROM json_each(?)) AND purpose = '${EventClass.Project}'`,
    gone,
  )
  const known = new Set(members.map(({ user }) => user))
  const carriers = db.all<{ user: string; count: number; title: string }>(
    `SELECT mine.user, count(*) AS count, events.title, min(events.createTime) FROM ${treeOf('?')} AS tree
       CROSS JOIN events ON events.idCode = tree.id CROSS JOIN eventMembers AS mine ON mine.event = events.idCode
     WHERE finished = 0 AND title <> '' AND ${CARRIED} AND ${IS_WORK} GROUP BY mine.user`,
    gone,
  )
  return [
    ...members,
    ...carriers
      .filter(({ user }) => !known.has(user))
      .map(({ user, count, title }) => ({ user, title: `${count > 1 ? `${count}项任务` : '任务'}已删除：${title}` })),
  ]
})

/** Tells whoever is concerned by a deletion, each once. It is asked before anything is gone. */
export function tellDeleted(
  { server, user: { idCode: by } }: Pick<Call, 'server' | 'user'>,
  events: string[],
  content?: string,
) {
  const told = new Map<string, string[]>()
  for (const { user, title } of followers.flatMap(follow => follow(server, { events, content, by })))
    told.set(user, [...(told.get(user) ?? []), title])
  for (const [user, titles] of told) notify(server, user, { creator: by, title: titles.join('；') })
}
