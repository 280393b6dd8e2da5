import { GroupSovf, Operation } from '@/model/constants'
import { ContentClass } from '@/model/eventClasses'
import { applyDefaultTemplate, setSubEventTemplate } from '@/model/subEvents'
import { answer, Refusal, refuse, type Call } from '../../answers'
import { type ActionIn, eventAction, menu } from '../../menus'
import { eventFor, eventRow, moreOf, Role } from '../events/access'
import { eventReader } from '../events/eventReader'
import { linkFor, openLinkFor } from '../events/links'
import { classCodesOf } from '../events/records'
import type { EventRow } from '../events/tables'
import { saveMore, touch } from '../events/write'
import { fillEvent, fillLater, versionFor, type TemplateInfoRow } from './eventsTemplates'
import { ownTemplateFor } from './ownTemplates'

/** What a list or an event keeps is the workspace's entry, so that its tasks follow the newest published version. */
interface Stored {
  templateInfo?: string
}
const infoOf = ({ data }: { data: string }) => (JSON.parse(data) as Stored).templateInfo

/** Nothing for whom it isn't published. */
function versionOf(call: Call, idCode?: string) {
  if (!idCode) return
  try {
    return versionFor(call, { idCode })
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
  }
}
function shown(call: Call, idCode?: string) {
  const version = versionOf(call, idCode)
  if (!version) return { defaultTemplate: {}, defaultTemplateInfo: {} }
  const { title, icon } = version
  const defaultTemplate = { idCode: version.idCode, classCodes: classCodesOf(version), title, iconImageUrl: icon }
  return { defaultTemplate, defaultTemplateInfo: { idCode, title } }
}

export function defaultTemplateOf(call: Call, list: { idCode?: string }) {
  const found = shown(call, infoOf(linkFor(call, list).link))
  return { template: found.defaultTemplate, ...found }
}

/** The same for the events that stand in another one as cards. */
export const subEventTemplateOf = (call: Call, event: EventRow) => shown(call, moreOf(event).subEventTemplate)
/** Makes an event that stands in another one, as its template says. */
export function makeFilled<Result>(call: Call, event: EventRow, make: (fillIt: (made: string) => void) => Result) {
  const info = { idCode: moreOf(event).subEventTemplate }
  const version = versionOf(call, info.idCode)
  return version ? fillLater(call, info, version, fillIt => make(idCode => fillIt({ idCode }))) : make(() => {})
}

answer(setSubEventTemplate, call => {
  const { object, defaultTemplateInfo, defaultTemplate } = call.vars
  const templateInfo = defaultTemplateInfo.idCode
  if (templateInfo) versionFor(call, defaultTemplateInfo, defaultTemplate)
  if (eventRow(call.server, object.idCode)) {
    const { row } = eventFor(call, object, Role.member)
    saveMore(call.server, row.idCode, { ...moreOf(row), subEventTemplate: templateInfo })
    return touch(call.server, row, call.user.idCode)
  }
  const { link, row } = openLinkFor(call, object)
  if (link.kind !== ContentClass.SubEventList) refuse('只有任务列表可以设置默认模版')
  const data = JSON.stringify({ ...(JSON.parse(link.data) as Stored), templateInfo })
  call.db.run('UPDATE contentLinks SET data = ? WHERE idCode = ?', data, link.idCode)
  touch(call.server, row, call.user.idCode)
})

answer(applyDefaultTemplate, call => {
  const { object, template } = call.vars
  const info = call.db.get<TemplateInfoRow>(
    'SELECT * FROM templateInfos WHERE publishVersion = ?',
    template.idCode ?? '',
  )
  const version = info ? versionFor(call, info) : ownTemplateFor(call, template)
  return fillEvent(call, object, info ?? {}, version, () =>
    eventReader(call).self(eventRow(call.server, object.idCode)!),
  )
})

const entry = (name: ActionIn<'durationevent'>, text: string, order: number) =>
  eventAction(name, text, 'e6c2', order, {
    operation: Operation.REFRESH,
    clientOptions: { refreshParams: { reload: true } },
  })
for (const group of [GroupSovf.menu, GroupSovf.menu_tpl]) {
  menu({ group, tag: ContentClass.Link }, call => {
    const { link, role } = linkFor(call, call.object)
    if (link.kind !== ContentClass.SubEventList || role < Role.member || link.locked) return []
    return [
      entry('showSetTemplate', '默认模版', 39),
      ...(infoOf(link) ? [entry('delDefaultTemplateWithConfirm', '删除默认模版', 41)] : []),
    ]
  })
}
