import { ContentClass, EventClass, MemberClass } from '@/model/eventClasses'
import type { DEvent, EventMember, EventParent, Invitation, TitleContent } from '@/model/events'
import { getBeingId, type UserRecord } from '@/model/objects'
import type { Call } from '../../answers'
import { memoized } from '../../memoized'
import { toUser, type UserRow } from '../../users'
import { commentCount } from '../contents/commentRecords'
import { foremostContract } from '../contracts/tables'
import { eventRow, moreOf, Role, roleIn, SEES_LINK, settingsOf } from './access'
import { classCodesOf, iso, thumbnailsOf } from './records'
import { optionsOf } from './rights'
import type { EventMemberRow, EventMore, EventRow } from './tables'

type MemberRow = EventMemberRow & Pick<UserRow, 'name' | 'avatar' | 'phone' | 'registered'>

export function byEvent<Row extends { event: string }>(rows: Row[]) {
  const groups = new Map<string, Row[]>()
  for (const row of rows) {
    const group = groups.get(row.event)
    if (group) group.push(row)
    else groups.set(row.event, [row])
  }
  return groups
}

const rolesOf = ({ owner, executor, observer }: EventMemberRow): string[] => [
  MemberClass.Member,
  ...(owner ? [MemberClass.Owner] : []),
  ...(executor ? [MemberClass.Executor] : []),
  observer ? MemberClass.Observer : MemberClass.EventMember,
]

const toMember = (row: MemberRow): EventMember => ({
  idCode: row.idCode,
  classCodes: rolesOf(row),
  user: { idCode: row.user, name: row.name, avatar: row.avatar, phone: row.phone ?? '' },
})

const MEMBERS = `SELECT eventMembers.*, name, avatar, phone, registered FROM eventMembers JOIN users ON users.idCode = user
  WHERE event IN (SELECT value FROM json_each(?)) ORDER BY owner DESC, executor DESC, eventMembers.idCode`

/** Who did what is finished, and has left since. */
const FORMER = `SELECT formerMembers.*, name, avatar, phone, 0 AS registered FROM formerMembers JOIN users ON users.idCode = user
  WHERE event IN (SELECT idCode FROM events WHERE finished = 1 AND idCode IN (SELECT value FROM json_each(?)))
  AND NOT EXISTS (SELECT 1 FROM eventMembers WHERE event = formerMembers.event AND user = formerMembers.user)`

/** Who of an event is from its workspace. */
const COLLEAGUES = `SELECT user, teams.name FROM events JOIN teams ON teams.idCode = tenant
  JOIN teamMembers ON team = tenant AND left = 0 WHERE events.idCode = ?`

const COUNTS = `SELECT parent, count(*) AS total, sum(finished) AS finished FROM events
  WHERE parent IN (SELECT value FROM json_each(?)) GROUP BY parent`

const PRES = 'SELECT * FROM preEvents WHERE post IN (SELECT value FROM json_each(?))'

const KINDS = `SELECT event, sum(kind = '${ContentClass.SubEventList}') AS lists, sum(kind = '${ContentClass.Result}') AS results
  FROM contentLinks WHERE event IN (SELECT value FROM json_each(?)) GROUP BY event`

/** A member's own record of an event. */
export const auxOf = (member: string) => `${EventClass.Aux}@${getBeingId(member)}`

/** What the client reads of events: all of one, or of many what a card shows. One reader serves one call. */
export function eventReader({ server, user, session }: Pick<Call, 'server' | 'user'> & Partial<Pick<Call, 'session'>>) {
  const { db } = server
  const person = memoized((idCode: string): UserRecord => {
    const row = db.get<UserRow>('SELECT * FROM users WHERE idCode = ?', idCode)
    const { name, avatar } = row ? toUser(row) : {}
    return { idCode, name, avatar }
  })
  const tenant = memoized((idCode: string) => ({
    idCode,
    ...db.get<{ name: string; logo: string; brief: string }>(
      'SELECT name, logo, brief FROM teams WHERE idCode = ?',
      idCode,
    ),
  }))
  const above = memoized((idCode: string): EventParent => {
    const row = eventRow(server, idCode)
    if (!row) return {}
    const parent = row.parent ? { idCode: row.parent } : {}
    return { idCode, title: row.title, classCodes: classCodesOf(row), tenant: { idCode: row.tenant }, parent }
  })

  const titleContent = (row: EventRow, { text = '', attachments = [], links = [] }: EventMore): TitleContent => ({
    idCode: row.titleContent,
    classCodes: [ContentClass.Title],
    text,
    attachments,
    links,
    lastModifyTime: iso(row.textAt ?? row.createTime),
    lastModifyUser: person(row.textBy ?? row.creator),
    _commentCount: commentCount({ server, user }, row.titleContent),
  })

  const own = (row: EventRow, more: EventMore, topped = false): DEvent => ({
    idCode: row.idCode,
    classCodes: [...classCodesOf(row, more, session?.ahead), ...(topped ? [EventClass.Topped] : [])],
    title: row.title,
    creator: person(row.creator),
    createTime: iso(row.createTime),
    lastModifyTime: iso(row.changedAt),
    tenant: tenant(row.tenant),
    // what an event has no more is sent empty, since the client merges what it gets
    root: row.root ? above(row.root) : {},
    parent: row.parent ? above(row.parent) : {},
    level: row.level,
    content: titleContent(row, more),
    tags: more.tags ?? [],
    iconImageUrl: row.icon,
    _thumbnails: thumbnailsOf(more),
  })

  const lastSnapshot = (event: string) => {
    const row = eventRow(server, foremostContract(server, event, user.idCode)?.snapshot)
    return row ? { idCode: row.idCode, classCodes: classCodesOf(row) } : {}
  }

  const membersOf = (events: string[]) => db.all<MemberRow>(MEMBERS, JSON.stringify(events))
  const hasAccount = ({ registered }: MemberRow) => !!registered

  return {
    /** Whoever can be asked for something: a finished task goes on naming the others in its row. */
    members(event: string): EventMember[] {
      const teams = new Map(
        db.all<{ user: string; name: string }>(COLLEAGUES, event).map(({ user: colleague, name }) => [colleague, name]),
      )
      const isFinished = !!eventRow(server, event)?.finished
      return membersOf([event])
        .filter(hasAccount)
        .map(row => ({
          ...toMember(row),
          ...(teams.has(row.user) && { source: { memberOf: { name: teams.get(row.user) } } }),
          // who carries the work has done it then
          finished: isFinished && !!row.executor,
        }))
    },
    /** By his own a visitor joins. The others, with their numbers, are for those who belong to the event. */
    invitations: (event: EventRow): Invitation[] =>
      db
        .all<{ idCode: string; user: string; remarkName: string; phone: string | null }>(
          `SELECT eventInvitations.*, phone FROM eventInvitations JOIN users ON users.idCode = user
           WHERE event = ? AND (? OR user = ?)`,
          event.idCode,
          roleIn({ server, user }, event) > Role.reader,
          user.idCode,
        )
        .map(({ idCode, user: invited, remarkName, phone }) => ({
          idCode,
          classCodes: [MemberClass.Invitation],
          remarkName,
          // somebody who never registered has no other name
          user: { ...person(invited), phone: phone ?? '' },
        })),

    /** The event's own record, as its page reads it. */
    self(row: EventRow): DEvent {
      const more = moreOf(row)
      const source = eventRow(server, more.source)
      const mine = db.get<EventMemberRow>(
        'SELECT * FROM eventMembers WHERE event = ? AND user = ?',
        row.idCode,
        user.idCode,
      )
      const topped = db.get('SELECT 1 FROM eventsTopped WHERE user = ? AND event = ?', user.idCode, row.idCode)
      const links = db.get<{ count: number }>(
        `SELECT count(*) AS count FROM contentLinks WHERE event = ?1 AND ${SEES_LINK}`,
        row.idCode,
        user.idCode,
      )
      return {
        ...own(row, more, !!topped),
        ...(source &&
          roleIn({ server, user }, source) > Role.none && {
            source: { idCode: source.idCode, ...above(source.idCode) },
          }),
        settings: settingsOf(server, row),
        serialNo: more.serialNo,
        auxes: mine
          ? [
              {
                idCode: auxOf(mine.idCode),
                classCodes: [EventClass.Aux],
                owners: [{ user: { idCode: user.idCode } }],
              },
            ]
          : [],
        _lastSnapshot: lastSnapshot(row.idCode),
        _linkCount: links?.count ?? 0,
      }
    },

    /**
     * Many events at once, as cards and list rows read them. Of one that the user may not enter he finds no more than
     * what its row shows.
     */
    cards(rows: EventRow[]): Map<string, DEvent> {
      const ids = rows.map(row => row.idCode)
      const asked = JSON.stringify(ids)
      const members = byEvent([...membersOf(ids), ...db.all<MemberRow>(FORMER, asked)])
      const counts = new Map(
        db.all<{ parent: string; total: number; finished: number }>(COUNTS, asked).map(row => [row.parent, row]),
      )
      const kinds = new Map(
        db.all<{ event: string; lists: number; results: number }>(KINDS, asked).map(row => [row.event, row]),
      )
      const pres = db.all<{ idCode: string; linkType: string; pre: string; post: string }>(PRES, asked)
      return new Map(
        rows.map(row => {
          const people = members.get(row.idCode) ?? []
          const having = (role: string) => people.map(toMember).filter(({ classCodes }) => classCodes?.includes(role))
          const more = moreOf(row)
          const role = roleIn({ server, user }, row)
          const isOpen = role > Role.none
          const card: DEvent = {
            ...own(row, isOpen ? more : { states: more.states, tags: more.tags }),
            _owner: having(MemberClass.Owner),
            _executor: having(MemberClass.Executor),
            _memberCount: { count: people.filter(hasAccount).length },
            pres: pres
              .filter(({ post }) => post === row.idCode)
              .map(({ pre, post, ...relation }) => ({ ...relation, pre: { idCode: pre }, post: { idCode: post } })),
            _totalChildren: counts.get(row.idCode)?.total ?? 0,
            _finishedChildren: counts.get(row.idCode)?.finished ?? 0,
            _hasSubEventList: kinds.get(row.idCode)?.lists ?? 0,
            _hasResult: kinds.get(row.idCode)?.results ?? 0,
            _settings: { option: optionsOf({ server, user }, row, role) },
          }
          return [row.idCode, card]
        }),
      )
    },
  }
}
export type EventReader = ReturnType<typeof eventReader>
