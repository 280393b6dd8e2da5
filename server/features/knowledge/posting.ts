/*
 * Publishes a project as a post and takes it back by changing nothing but the purpose of its
 * event. Both directions go through turn, which checks and writes; publishing then tells the
 * followers. The menu repeats the same conditions, so it offers the one direction that turn would
 * accept.
 */
import type { IconCode } from '@/components/icons/table'
import type { ActionRecord } from '@/model/actions'
import { GroupSovf, Operation } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import { postEvent, unpostEvent } from '@/model/knowledge'
import { answer, refuse, type Call } from '../../answers'
import { type ActionIn, eventAction, menu, MenuGroup } from '../../menus'
import { aboutEvent, notify } from '../chat/notices'
import { eventFor, eventRow, Role, roleIn } from '../events/access'
import { touch } from '../events/write'

/** Whoever runs a knowledge team speaks for it. */
const speaksFor = ({ db, user }: Pick<Call, 'db' | 'user'>, team: string) =>
  !!db.get(
    `SELECT 1 FROM teams LEFT JOIN teamMembers ON team = teams.idCode AND user = ?2 AND left = 0
     WHERE teams.idCode = ?1 AND knowledge <> '' AND (creator = ?2 OR leader = 1)`,
    team,
    user.idCode,
  )

/** A post is read by everybody, and is no project meanwhile. */
const turn = (from: string, to: string) => (call: Call) => {
  // Two rights are needed: the owner's role in the event itself, and speaking for the team it
  // belongs to.
  const { row } = eventFor(call, call.object, Role.owner)
  // The purpose has to be the one left behind, so publishing a post a second time is refused and
  // its followers aren't told again.
  if (row.purpose !== from || !speaksFor(call, row.tenant)) refuse('没有权限进行此操作', 'event.forbidden')
  call.db.run('UPDATE events SET purpose = ? WHERE idCode = ?', to, row.idCode)
  touch(call.server, row, call.user.idCode)
}
answer(postEvent, call => {
  // This comes first because a refusal throws, and then nobody is notified.
  turn(EventClass.Project, EventClass.KnowledgePost)(call)
  // Read anew, since the row turn worked with still has the old purpose.
  const { row } = eventFor(call, call.object)
  for (const { user } of call.db.all<{ user: string }>('SELECT user FROM learners WHERE team = ?', row.tenant))
    notify(call.server, user, { creator: row.tenant, title: row.title, about: [aboutEvent(row)] })
})
answer(unpostEvent, turn(EventClass.KnowledgePost, EventClass.Project))

const entry = (name: ActionIn<'durationevent'>, text: string, icon: IconCode) =>
  eventAction(name, text, icon, 21, { operation: Operation.REFRESH, clientOptions: { menuGroup: MenuGroup.more } })
/**
 * The key is what the event is now, and the entry leads to the other state. Other purposes, such
 * as a flow task, find no entry.
 */
const entries: Record<string, ActionRecord> = {
  [EventClass.Project]: entry('post', '发布动态', 'ea06'),
  [EventClass.KnowledgePost]: entry('unpost', '撤回动态', 'e6b4'),
}
menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  const offered = entries[row?.purpose ?? '']
  return row && offered && speaksFor(call, row.tenant) && roleIn(call, row) === Role.owner ? [offered] : []
})
