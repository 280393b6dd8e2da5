import { GroupSovf, Operation } from '@/model/constants'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { queryOwnTemplates, queryTemplateTree, saveTemplate, type TemplateTree } from '@/model/templates'
import { answer, refuse, type Call } from '../../answers'
import { eventAction, menu, MenuGroup } from '../../menus'
import { eventFor, eventRow, Role, roleIn } from '../events/access'
import { contentsOf, copyContents, plannedOf, planningBy } from '../events/copying'
import { itemsInParts } from '../events/itemRecords'
import { takesTemplate } from '../events/locks'
import { classCodesOf } from '../events/records'
import type { EventRow } from '../events/tables'
import { addEvent } from '../events/write'

/**
 * Templates that somebody made for himself. Those of a workspace have an entry there, or were published and have been
 * replaced since.
 */
const OWN = `purpose = '${EventClass.Template}' AND parent IS NULL AND public = 0 AND creator = ?
  AND NOT EXISTS (SELECT 1 FROM templateInfos WHERE events.idCode IN (publishVersion, editingVersion))`

export const ownTemplateFor = ({ db, user }: Pick<Call, 'db' | 'user'>, { idCode = '' }: { idCode?: string }) =>
  db.get<EventRow>(`SELECT * FROM events WHERE ${OWN} AND idCode = ?`, user.idCode, idCode) ??
  refuse('模版不存在或没有权限使用', 'template.notFound')

answer(queryOwnTemplates, ({ db, user }) =>
  db.all<EventRow>(`SELECT * FROM events WHERE ${OWN} ORDER BY createTime DESC`, user.idCode).map(row => ({
    idCode: row.idCode,
    classCodes: classCodesOf(row),
    title: row.title,
    iconImageUrl: row.icon,
  })),
)

const listsOf = (call: Pick<Call, 'server'>, row: EventRow) =>
  contentsOf(call.server, row).filter(({ kind }) => kind === ContentClass.SubEventList)

answer(queryTemplateTree, async call => {
  const { row } = eventFor(call, call.vars, Role.member)
  const treeNodes: TemplateTree['treeNodes'] = []
  for (const { idCode, title, content } of listsOf(call, row)) {
    const { items } = await itemsInParts(call, { idCode: content })
    const children = items.map(({ idCode: id, event, title: line = '' }) => ({
      id,
      title: line,
      parent: { id: idCode },
      ...(event && { event: { idCode: event.idCode } }),
    }))
    treeNodes.push({ id: idCode, title, children })
  }
  return { title: row.title, treeNodes }
})

answer(saveTemplate, call => {
  const { server, user, vars } = call
  const source = () => eventFor(call, vars.event, Role.member).row
  const title = String(vars.title ?? '').trim() || refuse('请输入模版名称')
  const lists = listsOf(call, source()).filter(({ idCode }) => vars.linkIdCodes.includes(idCode))
  const copying = { ...planningBy(call), lines: vars.subItemIdCodes }
  return copyContents(server, lists, copying, putInto => {
    const row = source()
    const template = addEvent(server, {
      purpose: EventClass.Template,
      title,
      icon: row.icon,
      tenant: row.tenant,
      creator: user.idCode,
      more: plannedOf(row),
    })
    putInto(template)
  })
})

const inTemplates = { menuGroup: MenuGroup.templates }
const applying = eventAction('applyOwnTemplate', '应用我的模版', 'e6c2', 27, {
  operation: Operation.REFRESH,
  clientOptions: { ...inTemplates, refreshParams: { autoFocus: true } },
})
menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  const role = row ? roleIn(call, row) : Role.none
  if (!row || role < Role.member || row.purpose === EventClass.Template) return []
  return [
    eventAction('saveTemplate', '转为模版', 'e6c2', 26, { clientOptions: inTemplates }),
    ...(role >= Role.executor && takesTemplate(call.server, row) ? [applying] : []),
  ]
})
