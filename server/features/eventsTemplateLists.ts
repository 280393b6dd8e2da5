import { EventClass } from '../../src/model/eventClasses'
import { getMyTemplateList, type TemplateInfo } from '../../src/model/templates'
import { answer } from '../answers'
import { classCodesOf, iso } from './eventsRecords'
import type { EventRow } from './eventsTables'
import { teamFor } from './teams'

type Row = EventRow & { entry: string; name: string; remark: string; level: number; applyCount: number; maker: string }

const PUBLISHED = 1
const MOST = 100

const toInfo = (row: Row, tenant: { idCode: string; name: string }): TemplateInfo => ({
  idCode: row.entry,
  classCodes: ['morvane.platform.event.template.TemplateInfo'],
  title: row.name,
  remark: row.remark,
  state: PUBLISHED,
  publishVersion: { idCode: row.idCode, classCodes: classCodesOf(row), title: row.title, iconImageUrl: row.icon },
  creator: { idCode: row.creator, name: row.maker },
  createTime: iso(row.createTime),
  tenant,
  templateClassCode: EventClass.Template,
  applyCount: row.applyCount,
  level: row.level,
})

/** The applied ones first, since they are looked for most. */
answer(getMyTemplateList, call => {
  const { idCode, name } = teamFor(call, call.tenant?.idCode).team
  const { offset = 0, limit = 20, keyword = '' } = call.vars
  const FROM = `FROM templateInfos AS info JOIN events ON events.idCode = publishVersion
    WHERE info.tenant = ? AND instr(info.title, ?)`
  const rows = call.db.all<Row>(
    `SELECT events.*, info.idCode AS entry, info.title AS name, info.remark, info.level, info.applyCount,
     (SELECT name FROM users WHERE idCode = events.creator) AS maker
     ${FROM} ORDER BY info.applyCount DESC, events.createTime DESC, info.idCode LIMIT ? OFFSET ?`,
    idCode,
    String(keyword),
    Math.min(Number(limit), MOST),
    Number(offset),
  )
  const { count } = call.db.get<{ count: number }>(`SELECT count(*) AS count ${FROM}`, idCode, String(keyword))!
  return { count, templateInfoList: rows.map(row => toInfo(row, { idCode, name })) }
})
