import { whileLoading } from '@/components/page/underMark'
import { hideLoading, showLoading } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import { addTemplate, copyFromMarket, deleteTemplate, EditMode, type TemplateInfo } from '@/model/templates'
import { $utils } from '@/services'
import { answerOf } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { complete, create, oncePossible, openEvent, reportFailure } from '@/event/creating'
import { PubsubTags } from '@/event/tags'
import {
  chooseTemplate,
  describeTemplate,
  fillByTemplate,
  makeTemplate,
  type PickedTemplate,
  type PickerVars,
} from './dialogs'
import { fillFromOwn } from './fillFromOwn'
import { selectSpace } from '../drafts/spaces'
import { sleep, untilTooLong, waitForServer } from '@/event/waitForServer'

interface TemplateChoice {
  templateInfo?: { idCode: string; tenant?: { idCode: string }; templateClassCode?: string }
  template?: { idCode?: string } | null
}

const FIRST_LOOK = 500

/** Makes a project of a template and opens it once the server is done, or after ten minutes as it is then. */
export async function newProjectByTemplate({ templateInfo, template }: TemplateChoice): Promise<boolean> {
  if (!templateInfo) {
    $utils.qnLogs.log('没有模版信息')
    return false
  }
  const { tenant, templateClassCode } = templateInfo
  const isFlow = templateClassCode === EventClass.FlowTaskTemplate
  showLoading('应用模版中...')
  try {
    const project = await create(isFlow ? codes.newFlowTask : codes.newEvent, tenant, { isProject: true })
    const isAwaited = untilTooLong()
    await sleep(FIRST_LOOK)
    await waitForServer(project, isAwaited)
    const object = { idCode: project.idCode }
    const vars = { object, template: { idCode: template?.idCode }, templateInfo: { idCode: templateInfo.idCode } }
    await complete(project, () => $utils.uiService.executeBffAction(codes.applyTemplateInfo, { vars }))
    await waitForServer(project, isAwaited)
    $utils.qnLogs.log('打开事项', project.idCode, Date.now())
    await openEvent(project)
    await $utils.publish(PubsubTags.DEventToProject, project)
    await $utils.publish(PubsubTags.NewProjectByTemplate, project)
    hideLoading()
    return true
  } catch (error) {
    reportFailure(error)
    return false
  }
}

/** Lets the user choose one of his workspaces' templates. Rejects when he leaves without one. */
export const selectTemplate = ({ tenant, object, vars = {} }: CallParams<PickerVars> = {}): Promise<PickedTemplate> =>
  answerOf(chooseTemplate, { tenant, object, vars }, vars.title)

/** Fills an event from a template that the user chooses; without an event, a new one, which then opens. */
export async function applyTemplate({ tenant, object, vars }: CallParams<PickerVars> = {}): Promise<DEvent> {
  const shown = { ...vars, title: '应用模版', confirmText: '应用', isFilling: !!object?.idCode }
  const picked = await selectTemplate({ tenant, object, vars: shown })
  const { idCode, title, publishVersion } = picked.template
  const apply = (target: DEvent) =>
    $utils.uiService.executeBffAction(codes.applyTemplateInfo, {
      vars: { object: { idCode: target.idCode }, templateInfo: { idCode } },
    })
  return whileLoading(async () => {
    if (object?.idCode) {
      await apply(object as DEvent)
      return object as DEvent
    }
    const event = await create(codes.newEvent, picked.template.tenant)
    await complete(event, () => apply(event))
    event.title = publishVersion?.title ?? title
    await openEvent(event)
    return event
  }, '应用模版中...')
}

/** Shows what a template is for, and lets administrators say it. Rejects when they leave without a change. */
export const editTeamTemplate = ({ tenant, object, vars }: Described): Promise<{ data: TemplateInfo }> =>
  answerOf(describeTemplate, { tenant, object, vars })
type Described = CallParams<{ showMode?: number }> & { object: TemplateInfo }

/** Adds an empty template to a workspace, or one made of an event. One that nobody saves goes again; then this rejects. */
export async function createTeamTemplate({ tenant, object }: CallParams): Promise<{ data: TemplateInfo }> {
  const { idCode } = tenant ?? (object as Partial<DEvent>).tenant ?? {}
  const team = { idCode }
  const event = isClass(object, EventClass.Event) ? { idCode: object!.idCode! } : undefined
  const vars = { _tenant: team, event }
  const { result } = await $utils.uiService.executeBffAction(addTemplate, { tenant: team, vars })
  try {
    return await answerOf(
      describeTemplate,
      { tenant: team, object: result, vars: { showMode: EditMode.add } },
      '新建模版',
    )
  } catch (error) {
    const made = { tenant: team, object: { idCode: result.idCode } }
    void oncePossible(() => $utils.uiService.executeBffAction(deleteTemplate, made))
    throw error
  }
}

/** Copies a template of the market into a workspace, which the user chooses unless it is given. */
export async function showDownloadTemplate({ tenant, object }: CallParams): Promise<TemplateInfo> {
  const { idCode } = tenant?.idCode ? tenant : await selectSpace()
  const vars = { templateInfoPlatform: { idCode: object!.idCode! }, _tenant: { idCode: idCode! } }
  return whileLoading(async () => (await $utils.uiService.executeBffAction(copyFromMarket, { vars })).result)
}

/** Lets the user make a template of his own from an event. */
export const saveTemplate = ({ object }: CallParams): Promise<true> =>
  answerOf(makeTemplate, { object: { idCode: object?.idCode } })

/** Lets the user fill an event from one of his own templates. */
export async function applyOwnTemplate({ object }: CallParams): Promise<DEvent> {
  return (await answerOf(fillByTemplate, { object: { idCode: object?.idCode } })).object
}

/** Makes a project of one of the user's own templates, and opens it. */
export async function newProjectByOwnTemplate({ object: template }: { object: { idCode: string } }): Promise<void> {
  const tenant = await selectSpace()
  await whileLoading(async () => {
    const project = await create(codes.newEvent, tenant, { isProject: true })
    await complete(project, () => fillFromOwn(project, template))
    await openEvent(project)
    await $utils.publish(PubsubTags.DEventToProject, project)
  }, '正在应用模版...')
}
