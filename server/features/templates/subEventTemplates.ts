import { GroupSovf, Operation } from '../../../src/model/constants'
import { ContentClass } from '../../../src/model/eventClasses'
import { applyDefaultTemplate, setSubEventTemplate, type SubEventList } from '../../../src/model/subEvents'
import { answer, Refusal, refuse, type Call } from '../../answers'
import { eventAction, menu } from '../../menus'
import { Role } from '../events/eventsAccess'
import { linkFor, openLinkFor } from '../events/eventsLinks'
import { fillFrom, versionFor, type TemplateInfoRow } from './eventsTemplates'
import { touch } from '../events/eventsWrite'
import { ownTemplateFor } from './ownTemplates'

/** What a list keeps is the workspace's entry, so that its tasks follow the newest published version. */
interface Stored {
  templateInfo?: string
}
const infoOf = ({ data }: { data: string }) => (JSON.parse(data) as Stored).templateInfo

/** Nothing for whom it isn't published. */
export function defaultTemplateOf(
  call: Call,
  object: { idCode?: string },
): Pick<SubEventList, 'template' | 'defaultTemplateInfo'> & { defaultTemplate: object } {
  const idCode = infoOf(linkFor(call, object).link)
  const none = { template: {}, defaultTemplate: {}, defaultTemplateInfo: {} }
  if (!idCode) return none
  try {
    const version = versionFor(call, { idCode })
    const template = { idCode: version.idCode, title: version.title, iconImageUrl: version.icon }
    return { template, defaultTemplate: template, defaultTemplateInfo: { idCode, title: version.title } }
  } catch (error) {
    if (error instanceof Refusal) return none
    throw error
  }
}

answer(setSubEventTemplate, call => {
  const { object, defaultTemplateInfo, defaultTemplate } = call.vars
  const { link, row } = openLinkFor(call, object)
  if (link.kind !== ContentClass.SubEventList) refuse('只有任务列表可以设置默认模版')
  const templateInfo = defaultTemplateInfo.idCode
  if (templateInfo) versionFor(call, defaultTemplateInfo, defaultTemplate)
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
  return fillFrom(call, object, info ?? {}, info ? versionFor(call, info) : ownTemplateFor(call, template))
})

const entry = (name: string, text: string, order: number) =>
  eventAction(name, text, 'e6c2', order, {
    operation: Operation.REFRESH,
    clientOptions: { refreshParams: { reload: true } },
  })
for (const group of [GroupSovf.menu, GroupSovf.menu_tpl]) {
  menu({ group, tag: ContentClass.Link }, call => {
    const { link, role } = linkFor(call, call.object)
    if (link.kind !== ContentClass.SubEventList || role < Role.member || link.locked) return []
    return [
      entry('showSetTemplate', '默认模版', 40),
      ...(infoOf(link) ? [entry('delDefaultTemplateWithConfirm', '删除默认模版', 41)] : []),
    ]
  })
}
