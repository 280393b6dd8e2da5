import type { Attachment } from '@/model/events'
import { newIdCode } from '@/model/objects'
import { copyFromMarket, listMarket, submitTemplate, TemplateState } from '@/model/templates'
import { answer, refuse } from '../../answers'
import { pageOf } from '../../paging'
import { holds } from '../../searching'
import { eventRow } from '../events/access'
import { withOwnFiles } from '../events/copying'
import { toInfo } from './eventsTemplateLists'
import { closeVersion, copyVersion, type TemplateInfoRow } from './eventsTemplates'
import { makeOwn } from './ownSets'
import { teamToLead, type TeamRow } from '../people/teams'

const OFFERED = `title <> '' AND submitState = 1 AND state = ${TemplateState.published}`

answer(listMarket, call => {
  const { keyword = '', offset, limit } = call.vars
  const rows = call.db.all<TemplateInfoRow>(
    `SELECT * FROM templateInfos WHERE ${OFFERED} AND ${holds('title', '?')} ORDER BY applyCount DESC, idCode LIMIT ? OFFSET ?`,
    String(keyword),
    ...pageOf({ from: offset, size: limit }, { usual: 20 }),
  )
  const teamOf = ({ tenant }: TemplateInfoRow) => call.db.get<TeamRow>('SELECT * FROM teams WHERE idCode = ?', tenant)!
  return { templateInfoList: rows.map(row => toInfo(call, row, teamOf(row))) }
})

answer(submitTemplate, call => {
  const row = call.db.get<TemplateInfoRow>('SELECT * FROM templateInfos WHERE idCode = ?', call.object.idCode ?? '')
  const { team } = teamToLead(call, row?.tenant)
  if (!team.provider) refuse('此工作间不能提交模版到平台', 'template.noProvider')
  if (row?.state !== TemplateState.published) refuse('请先发布模版')
  call.db.run('UPDATE templateInfos SET submitState = 1 WHERE idCode = ?', row.idCode)
})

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
  return copyVersion(call, published, make => {
    const version = make(team.idCode)
    makeOwn(server, version)
    closeVersion(server, version.idCode)
    const now = Date.now()
    db.insert('templateInfos', {
      idCode,
      tenant: team.idCode,
      title: row.title,
      remark: row.remark,
      publishVersion: version.idCode,
      creator: user.idCode,
      createTime: now,
      publishTime: now,
      data: JSON.stringify(withOwnFiles(JSON.parse(row.data) as { attachments: Attachment[] })),
    })
    return toInfo(call, db.get<TemplateInfoRow>('SELECT * FROM templateInfos WHERE idCode = ?', idCode)!, team)
  })
})
