import { whileLoading } from '@/components/page/underMark'
import { modal, toast } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import type { ContentLink, DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import { setSubEventTemplate, type SubEventList } from '@/model/subEvents'
import { $utils } from '@/services'
import { Failure } from '@/services/failure'
import type { CallParams } from '@/services/params'
import { selectTemplate } from './actions'

const { executeBffAction } = $utils.uiService

interface PickerVars {
  title?: string
  confirmText?: string
  /** the list stands in a template, which belongs to one workspace */
  isTemplate?: boolean
}

/** What new tasks begin with: those of a list, or those that stand in an event as cards. */
type Beginning = Pick<SubEventList, 'idCode' | 'classCodes' | 'template' | 'defaultTemplateInfo'>

/** Lets the user choose how new tasks begin. */
export async function showSelectTemplate<Of extends Beginning>({
  object,
  vars = {},
  ...params
}: CallParams<PickerVars> & { object: Of }): Promise<Of> {
  const { title = '设置默认模版', confirmText = '选用', isTemplate } = vars
  const { template } = await selectTemplate({ ...params, object, vars: { title, confirmText, hideTeam: isTemplate } })
  const defaultTemplateInfo = { idCode: template.idCode, title: template.title }
  const { idCode, classCodes, title: name } = template.publishVersion ?? {}
  // its page is found by its classes
  const defaultTemplate = { idCode, classCodes, title: name }
  await executeBffAction(setSubEventTemplate, {
    vars: { object: { idCode: object.idCode }, defaultTemplateInfo, defaultTemplate },
  })
  Object.assign(object, { template: defaultTemplate, defaultTemplate, defaultTemplateInfo })
  setTimeout(() => toast('设置成功'), 20)
  return object
}

type LinkParams = CallParams<{ devent?: DEvent }> & { object?: ContentLink }

export async function showSetTemplate({ object, vars, ...params }: LinkParams): Promise<SubEventList> {
  if (!object?.content) throw new Failure('列表项不能为空')
  const { devent } = vars ?? {}
  const isTemplate = isClass(devent, EventClass.Template)
  const list = object.content as unknown as SubEventList
  const tenant = params.tenant ?? devent?.tenant
  return showSelectTemplate({ ...params, tenant, object: list, vars: { isTemplate } })
}

export async function delDefaultTemplateWithConfirm({ object }: CallParams): Promise<void> {
  const { confirm } = await modal({ title: '询问', content: '确定要删除默认模版吗?' })
  if (!confirm) return Promise.reject()
  const vars = { object: { idCode: object!.idCode! }, defaultTemplateInfo: {}, defaultTemplate: {} }
  await whileLoading(() => executeBffAction(setSubEventTemplate, { vars }), '执行中...')
}
