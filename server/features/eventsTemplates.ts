import * as codes from '../../src/model/eventCodes'
import { answer, refuse, type Call } from '../answers'
import { tables } from '../db'
import { eventFor, eventRow, moreOf, Role } from './eventsAccess'
import { copyContents } from './eventsCopying'
import { saveMore, touch } from './eventsWrite'
import { membershipOf } from './teams'

/** A workspace's templates. The version that members apply is an event of its own. */
tables(`
  CREATE TABLE IF NOT EXISTS templateInfos (
    idCode TEXT PRIMARY KEY, tenant TEXT NOT NULL, title TEXT NOT NULL, publishVersion TEXT NOT NULL,
    applyCount INTEGER NOT NULL DEFAULT 0
  ) WITHOUT ROWID;
`)

interface TemplateInfoRow {
  idCode: string
  tenant: string
  title: string
  publishVersion: string
}

function versionFor({ server, db, user }: Call, info?: { idCode?: string }, template?: { idCode?: string }) {
  const row = db.get<TemplateInfoRow>('SELECT * FROM templateInfos WHERE idCode = ?', info?.idCode ?? '')
  if (!row || !membershipOf(server, row.tenant, user.idCode)) refuse('模版不存在或没有权限使用', 'template.notFound')
  if (template?.idCode && template.idCode !== row.publishVersion) refuse('模版已更新，请重新选择', 'template.outdated')
  return eventRow(server, row.publishVersion) ?? refuse('模版不存在或没有权限使用', 'template.notFound')
}

/** What the template holds stands in the event afterwards, beside what was there. A title that was given stays. */
answer(codes.applyTemplateInfo, call => {
  const { server, db, user, vars } = call
  const { row: target } = eventFor(call, vars.object, Role.executor)
  const version = versionFor(call, vars.templateInfo, vars.template)
  const { text, attachments, links, tags, templateSettings } = moreOf(version)
  db.transaction(() => {
    db.run(
      'UPDATE events SET title = ?, icon = ? WHERE idCode = ?',
      target.title || version.title,
      target.icon || version.icon,
      target.idCode,
    )
    saveMore(server, target.idCode, { ...moreOf(target), text, attachments, links, tags, templateSettings })
    copyContents(server, version, target, { creator: user.idCode, afresh: true })
    db.run('UPDATE templateInfos SET applyCount = applyCount + 1 WHERE idCode = ?', vars.templateInfo.idCode ?? '')
    touch(server, target, user.idCode)
  })
})

answer(codes.getTemplateSettings, call => moreOf(eventFor(call, call.object).row).templateSettings ?? {})
