import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import { isEmptyHtml, readRich } from '@/model/richText'
import { TemplateState } from '@/model/templates'
import { answer, refuse, type Call } from '../../answers'
import { tables } from '../../db'
import type { TeamServer } from '../../teamServer'
import { eventFor, eventRow, isNowhere, moreOf, Role } from '../events/access'
import { hasCompany } from '../events/company'
import { contentsOf, copyAll, copyContents, withOwnFiles } from '../events/copying'
import { refuseAgreed } from '../events/locks'
import { flagsBelow } from '../events/places'
import { whileInWork } from '../events/records'
import type { EventMore, EventRow } from '../events/tables'
import { addEvent, saveMore, signText, touch } from '../events/write'
import { once } from '../../upgrades'
import { beginFlow } from './flowSteps'
import { isOf } from '../knowledge/learners'

/** A workspace's templates. The version that members apply is an event of its own. */
tables(`
  CREATE TABLE IF NOT EXISTS templateInfos (
    idCode TEXT PRIMARY KEY, tenant TEXT NOT NULL, title TEXT NOT NULL, publishVersion TEXT NOT NULL,
    applyCount INTEGER NOT NULL DEFAULT 0, remark TEXT NOT NULL DEFAULT '', level INTEGER NOT NULL DEFAULT 0,
    state INTEGER NOT NULL DEFAULT ${TemplateState.published}, editingVersion TEXT NOT NULL DEFAULT '',
    creator TEXT NOT NULL DEFAULT '', createTime INTEGER NOT NULL DEFAULT 0,
    -- whether all workspaces find it in the market
    submitState INTEGER NOT NULL DEFAULT 0, publishTime INTEGER NOT NULL DEFAULT 0,
    -- by which a knowledge team's followers find it
    templateGroup TEXT NOT NULL DEFAULT '', data TEXT NOT NULL DEFAULT '{"attachments":[]}'
  ) WITHOUT ROWID;
`)

export interface TemplateInfoRow {
  idCode: string
  tenant: string
  title: string
  remark: string
  state: number
  level: number
  applyCount: number
  creator: string
  createTime: number
  publishTime: number
  submitState: number
  /** JSON with the files of the remark */
  data: string
  /** both are events, or empty */
  publishVersion: string
  editingVersion: string
}

/** Of a template that was deleted while it was copied only a part has come along. */
function refuseGone(server: TeamServer, { idCode }: EventRow) {
  const now = eventRow(server, idCode)
  if (!now || isNowhere(now)) refuse('模版不存在或没有权限使用', 'template.notFound')
}

/** A template's version with its contents, as it is, in the same or another workspace. `settle` makes it. */
export const copyVersion = <Result>(
  { server, user }: Pick<Call, 'server' | 'user'>,
  from: EventRow,
  settle: (make: (tenant: string) => EventRow) => Result,
) =>
  copyContents(server, contentsOf(server, from), { ...copyAll({ server, user }), isTemplate: true }, putInto =>
    settle(tenant => {
      refuseGone(server, from)
      const version = addEvent(server, {
        purpose: EventClass.Template,
        title: from.title,
        icon: from.icon,
        tenant,
        creator: user.idCode,
        more: withOwnFiles(moreOf(from)),
      })
      putInto(version)
      return version
    }),
  )

/** A published version is read by all who may use it, and changed by nobody. */
export function closeVersion({ db }: TeamServer, version: string) {
  db.run('UPDATE events SET public = 1 WHERE idCode = ?', version)
  db.run('DELETE FROM eventMembers WHERE event IN (SELECT idCode FROM events WHERE idCode = ?1 OR root = ?1)', version)
}

/** A published template that the caller may use. */
export function versionFor({ server, db, user }: Call, info?: { idCode?: string }, template?: { idCode?: string }) {
  const row = db.get<TemplateInfoRow>('SELECT * FROM templateInfos WHERE idCode = ?', info?.idCode ?? '')
  if (row?.state !== TemplateState.published || !isOf(server, row.tenant, user.idCode))
    refuse('模版不存在或没有权限使用', 'template.notFound')
  if (template?.idCode && template.idCode !== row.publishVersion) refuse('模版已更新，请重新选择', 'template.outdated')
  return eventRow(server, row.publishVersion) ?? refuse('模版不存在或没有权限使用', 'template.notFound')
}

const hasText = ({ text }: EventMore) => !isEmptyHtml(readRich(text).content)

/** Whether people have written, collected or said something in an event, or work there together. */
function isBegun(server: TeamServer, event: EventRow) {
  const own = moreOf(event)
  if (hasText(own) || own.attachments?.length || own.links?.length) return true
  return !!server.db.get('SELECT 1 FROM contentLinks WHERE event = ?', event.idCode) || hasCompany(server, event)
}

/** On the web page that a template makes of a project nobody finds those with whom he works, or the way out. */
once('projects and tasks that aren’t web pages', ({ db }) =>
  db.run(
    `UPDATE events SET more = json_remove(more, '$.templateSettings.showWebViewOnMobile')
     WHERE instr(more, 'showWebViewOnMobile') AND json_extract(more, '$.templateSettings.showWebViewOnMobile')
       AND purpose <> ?1
       AND (parent IS NOT NULL OR EXISTS (SELECT 1 FROM eventMembers WHERE event = events.idCode AND owner = 0))
       AND NOT EXISTS (SELECT 1 FROM events AS whole WHERE whole.idCode = events.root AND whole.purpose = ?1)`,
    EventClass.Template,
  ),
)

/**
 * The event's own record with the template's in it. What its members wrote stays, and where they work already, the
 * template doesn't say how.
 */
function filled(server: TeamServer, event: EventRow, version: EventMore): EventMore {
  const target = moreOf(event)
  const { text, attachments = [], links = [], templateSettings, subEventTemplate } = withOwnFiles(version)
  const flags = event.parent ? flagsBelow(templateSettings) : templateSettings
  return {
    ...target,
    text: hasText(target) ? target.text : text,
    attachments: [...(target.attachments ?? []), ...attachments],
    links: [...(target.links ?? []), ...links],
    templateSettings: isBegun(server, event) ? target.templateSettings : flags,
    subEventTemplate: target.subEventTemplate ?? subEventTemplate,
  }
}

/** All of the template comes or nothing. */
function fill(
  call: Call,
  object: { idCode?: string },
  info: { idCode?: string },
  version: EventRow,
  putInto: (target: EventRow) => void,
) {
  const { server, db, user } = call
  const { row: target } = eventFor(call, object, Role.executor)
  const { idCode } = target
  const own = moreOf(target)
  // its approvers would find something else than was sent to them
  if (own.serialNo) refuse('流程已开始，不能再应用模版', 'flow.begun')
  refuseAgreed(server, target)
  const [title, icon] = [target.title.trim() || version.title, target.icon || version.icon]
  db.run('UPDATE events SET title = ?, icon = ? WHERE idCode = ?', title, icon, idCode)
  const more = moreOf(version)
  const templateInfo = more.approvers && info.idCode
  saveMore(server, idCode, { ...filled(server, target, more), templateInfo })
  if (more.text && !hasText(own)) signText(server, idCode, user.idCode)
  db.run('UPDATE templateInfos SET applyCount = applyCount + 1 WHERE idCode = ?', info.idCode ?? '')
  touch(server, target, user.idCode)
  putInto(target)
  if (more.approvers) beginFlow(server, target, more.approvers)
}

/** Copies a template, with which `settle` then fills an event. */
export const fillLater = <Result>(
  call: Call,
  info: { idCode?: string },
  version: EventRow,
  settle: (fillIt: (object: { idCode?: string }) => void) => Result,
) =>
  copyContents(call.server, contentsOf(call.server, version), copyAll(call), putInto =>
    settle(object => {
      refuseGone(call.server, version)
      fill(call, object, info, version, putInto)
    }),
  )

/** The same for an event that is there already. Somebody may change or delete it meanwhile. */
export const fillEvent = <Result>(
  call: Call,
  object: { idCode?: string },
  info: { idCode?: string },
  version: EventRow,
  answered: () => Result,
) =>
  whileInWork(eventFor(call, object, Role.executor).row.idCode, () =>
    fillLater(call, info, version, fillIt => {
      fillIt(object)
      return answered()
    }),
  )

answer(codes.applyTemplateInfo, call => {
  const { object, templateInfo, template } = call.vars
  return fillEvent(call, object, templateInfo, versionFor(call, templateInfo, template), () => {})
})

answer(codes.getTemplateSettings, call => moreOf(eventFor(call, call.object).row).templateSettings ?? {})
