import { EventClass } from '../../src/model/eventClasses'
import type { Attachment } from '../../src/model/events'
import { newIdCode } from '../../src/model/objects'
import { copyFromMarket, listMarket, TemplateState } from '../../src/model/templates'
import { answer, refuse, type Call } from '../answers'
import { eventRow, moreOf } from './eventsAccess'
import { contentsOf, copyContent, withOwnFiles } from './eventsCopying'
import type { EventRow } from './eventsTables'
import { toInfo } from './eventsTemplateLists'
import { closeVersion, type TemplateInfoRow } from './eventsTemplates'
import { addEvent } from './eventsWrite'
import { page } from './knowledge'
import { teamToLead, type TeamRow } from './teams'

const OFFERED = `submitState = 1 AND state = ${TemplateState.published}`

answer(listMarket, call => {
  const { keyword = '', offset, limit } = call.vars
  const rows = call.db.all<TemplateInfoRow>(
    `SELECT * FROM templateInfos WHERE ${OFFERED} AND instr(title, ?) ORDER BY applyCount DESC, idCode LIMIT ? OFFSET ?`,
    String(keyword),
    ...page({ from: offset, size: limit }),
  )
  const teamOf = ({ tenant }: TemplateInfoRow) => call.db.get<TeamRow>('SELECT * FROM teams WHERE idCode = ?', tenant)!
  return { templateInfoList: rows.map(row => toInfo(call, row, teamOf(row))) }
})

/** A template's version with its contents, as it is, in the same or another workspace. */
export function copyVersion({ server, user }: Pick<Call, 'server' | 'user'>, from: EventRow, tenant: string) {
  const version = addEvent(server, {
    purpose: EventClass.Template,
    title: from.title,
    icon: from.icon,
    tenant,
    creator: user.idCode,
    more: withOwnFiles(moreOf(from)),
  })
  for (const link of contentsOf(server, from))
    copyContent(server, link, version, { creator: user.idCode, afresh: true })
  return version
}

/** Only administrators bring something new among their workspace's templates; its members use it at once. */
answer(copyFromMarket, call => {
  const { server, db, user, vars } = call
  const { team } = teamToLead(call, vars._tenant?.idCode)
  const row = db.get<TemplateInfoRow>(
    `SELECT * FROM templateInfos WHERE ${OFFERED} AND idCode = ?`,
    vars.templateInfoPlatform.idCode,
  )
  const published = eventRow(server, row?.publishVersion)
  if (!row || !published) refuse('模版已下架', 'template.notFound')
  const idCode = newIdCode('morvane.platform.event.template.TemplateInfo')
  db.transaction(() => {
    const version = copyVersion(call, published, team.idCode)
    closeVersion(server, version.idCode)
    db.run(
      `INSERT INTO templateInfos (idCode, tenant, title, remark, publishVersion, creator, createTime, publishTime, data)
       VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?7, ?8)`,
      idCode,
      team.idCode,
      row.title,
      row.remark,
      version.idCode,
      user.idCode,
      Date.now(),
      JSON.stringify(withOwnFiles(JSON.parse(row.data) as { attachments: Attachment[] })),
    )
  })
  return toInfo(call, db.get<TemplateInfoRow>('SELECT * FROM templateInfos WHERE idCode = ?', idCode)!, team)
})
