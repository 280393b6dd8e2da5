import type { IconCode } from '@/components/icons/table'
import { GroupSovf, Operation } from '@/model/constants'
import * as codes from '@/model/drafts'
import { EventClass } from '@/model/eventClasses'
import { readRich, wordsOf } from '@/model/richText'
import { beginningOf } from '@/model/signs'
import { answer, refuse, type Call } from '../../answers'
import { type ActionIn, eventAction, menu } from '../../menus'
import { pageOf } from '../../paging'
import { eventFor, eventRow, IS_UNSAVED, moreOf, Role } from './access'
import { eventReader } from './eventReader'
import { tenantOf } from './new'
import { moveEvent } from './places'
import type { EventMore, EventRow } from './tables'
import { saveMore, touch } from './write'

answer(codes.queryDraftDetails, call => {
  const rows = call.db.all<EventRow>(
    `SELECT * FROM events WHERE purpose = ? AND creator = ? AND NOT ${IS_UNSAVED}
     ORDER BY changedAt DESC, idCode LIMIT ? OFFSET ?`,
    EventClass.Draft,
    call.user.idCode,
    ...pageOf(call.vars),
  )
  return [...eventReader(call).cards(rows).values()]
})

const LONGEST_TITLE = 50
/** A note may do without a title. What stands in lists is called by its first words then. */
const nameOf = ({ title }: EventRow, { text }: EventMore) =>
  title.trim() ? title : beginningOf(wordsOf(readRich(text).content).split('\n')[0]!, LONGEST_TITLE)

/** From then on it is the workspace's, like any other. */
const become = (purpose: string) => (call: Call<{ _tenant?: { idCode: string } }>) => {
  const { server, db, user } = call
  const { row } = eventFor(call, call.object, Role.owner)
  if (row.purpose !== EventClass.Draft) refuse('此笔记已转换')
  const tenant = tenantOf(call)
  const more = moreOf(row)
  db.transaction(() => {
    moveEvent(server, row.idCode, { tenant })
    db.run('UPDATE events SET purpose = ? WHERE idCode = ?', purpose, row.idCode)
    saveMore(server, row.idCode, { ...more, states: more.states?.filter(state => state !== EventClass.InDraft) })
    touch(server, row, user.idCode, { title: nameOf(row, more) })
  })
}
answer(codes.draftToProject, become(EventClass.Project))
answer(codes.draftToConference, become(EventClass.Conference))
answer(codes.draftToMeeting, become(EventClass.Meeting))

const becoming = (name: ActionIn<'durationevent'>, text: string, icon: IconCode, order: number) =>
  eventAction(name, text, icon, order, { operation: Operation.REFRESH })
const conversions = [
  becoming('draftToProjectWithConfirm', '转为项目', 'ea02', 2),
  becoming('draftToConferenceWithConfirm', '转为汇议', 'ea06', 3),
  becoming('draftToMeetingWithConfirm', '转为会议', 'ea01', 4),
]
menu({ group: GroupSovf.menu, tag: EventClass.Event }, ({ server, object, user }) => {
  const row = eventRow(server, object.idCode)
  return row?.purpose === EventClass.Draft && row.creator === user.idCode ? conversions : []
})
