import type { Attachment } from '@/model/events'
import { EventClass } from '@/model/eventClasses'
import { getMyTemplateList, listTemplates, TemplateState, type TemplateInfo } from '@/model/templates'
import { answer, type Call } from '../../answers'
import { pageOf } from '../../paging'
import { holds } from '../../searching'
import { userOf } from '../../users'
import { eventRow, moreOf } from '../events/access'
import { classCodesOf, iso } from '../events/records'
import type { TemplateInfoRow } from './eventsTemplates'
import { teamFor, teamToLead, type TeamRow } from '../people/teams'

type Caller = Pick<Call, 'server' | 'db' | 'user'>

export function toInfo({ server }: Caller, row: TemplateInfoRow, { idCode, name }: TeamRow): TemplateInfo {
  const version = eventRow(server, row.publishVersion)
  // entries once had no maker of their own
  const made = row.creator ? row : (version ?? row)
  return {
    idCode: row.idCode,
    classCodes: ['morvane.platform.event.template.TemplateInfo'],
    title: row.title,
    remark: row.remark,
    attachments: (JSON.parse(row.data) as { attachments: Attachment[] }).attachments,
    state: row.state,
    publishVersion: version && {
      idCode: version.idCode,
      classCodes: classCodesOf(version),
      title: version.title,
      iconImageUrl: version.icon,
    },
    editingVersion: row.editingVersion ? { idCode: row.editingVersion } : null,
    creator: userOf(server, made.creator),
    createTime: iso(made.createTime),
    tenant: { idCode, name },
    templateClassCode: version && moreOf(version).approvers ? EventClass.FlowTaskTemplate : EventClass.Template,
    applyCount: row.applyCount,
    level: row.level,
    submitState: row.submitState,
    // those of before were published when they were made
    publishDate: iso(row.publishTime || made.createTime),
  }
}

interface Wanted {
  offset?: number
  limit?: number
  keyword?: string
  /** all of them without one */
  group?: string | null
}

/** `which` chooses the entries, `by` orders them. */
function entriesOf(
  call: Caller,
  team: TeamRow,
  { offset, limit, keyword = '', group }: Wanted,
  which: string,
  by: string,
) {
  // one without a name is still being written
  const from = `FROM templateInfos WHERE tenant = ?1 AND ${holds('title', '?2')} AND instr(templateGroup, ?3)
    AND (title <> '' OR creator = ?4) AND ${which}`
  const rows = call.db.all<TemplateInfoRow>(
    `SELECT * ${from} ORDER BY ${by}, idCode LIMIT ?5 OFFSET ?6`,
    team.idCode,
    String(keyword),
    String(group ?? ''),
    call.user.idCode,
    ...pageOf({ from: offset, size: limit }, { usual: 20, most: 100 }),
  )
  const { count } = call.db.get<{ count: number }>(
    `SELECT count(*) AS count ${from}`,
    team.idCode,
    String(keyword),
    String(group ?? ''),
    call.user.idCode,
  )!
  return { count, templateInfoList: rows.map(row => toInfo(call, row, team)) }
}

/** The applied ones first, since they are looked for most. */
export const publishedOf = (call: Caller, team: TeamRow, wanted: Wanted) =>
  entriesOf(
    call,
    team,
    wanted,
    `title <> '' AND state = ${TemplateState.published}`,
    'applyCount DESC, createTime DESC',
  )

answer(getMyTemplateList, call => publishedOf(call, teamFor(call, call.tenant?.idCode).team, call.vars))

/** Whoever manages them finds the new ones first. */
answer(listTemplates, call => {
  const { team } = teamToLead(call, call.tenant?.idCode)
  return entriesOf(call, team, call.vars, 'true', 'createTime DESC')
})
