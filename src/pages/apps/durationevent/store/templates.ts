/*
 * Turns a chosen template into a new project in steps that build on one another: create an empty
 * event, wait, apply the template to it, wait again, open it, then tell the subscribers. Waiting
 * is done by asking for the event's classes again and again. Success and failure come back as true
 * and false, so a caller needs no catch for a refused creation.
 */
import { hideLoading, showLoading } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { Failure } from '@/services/failure'
import { openEvent, reportFailure } from '../creating'
import { PubsubTags } from '../tags'
import { queryEventInfo } from './load'

export interface TemplateChoice {
  templateInfo?: { idCode: string; tenant?: { idCode: string }; templateClassCode?: string }
  template?: { idCode: string }
}

const FIRST_LOOK = 500
const NEXT_LOOK = 2000
const LONGEST_WAIT = 10 * 60_000

const sleep = (time: number) => new Promise(done => setTimeout(done, time))

/** While the server is at work on an event, the event holds a class whose hint says so. */
async function isInWork(idCode: string): Promise<boolean> {
  const hints = $utils.uiService.getContentSettingGroup('style.hint') as
    Record<string, { needRefresh?: boolean }> | undefined
  const { classCodes = [] } = await queryEventInfo({ object: { idCode } as DEvent })
  // No classes on the event, or no hints in the settings, count as finished.
  return classCodes.some(classCode => hints?.[classCode]?.needRefresh)
}

async function waitForServer({ idCode }: DEvent, until: number) {
  $utils.qnLogs.log('等待事项处理', idCode, Date.now())
  // A look that fails ends the wait like a finished one. Once `until` has passed, the server isn't
  // asked at all.
  while (Date.now() < until && (await isInWork(idCode).catch(() => false))) await sleep(NEXT_LOOK)
}

/** Makes a project of a template and opens it once the server is done, or after ten minutes as it is then. */
export async function newProjectByTemplate({ templateInfo, template }: TemplateChoice): Promise<boolean> {
  if (!templateInfo) {
    $utils.qnLogs.log('没有模版信息')
    return false
  }
  const { tenant, templateClassCode } = templateInfo
  const isFlow = templateClassCode === EventClass.FlowTaskTemplate
  const { executeBffAction } = $utils.uiService
  showLoading('应用模版中...')
  try {
    const { result } = await executeBffAction(isFlow ? codes.newFlowTask : codes.newEvent, {
      vars: { _tenant: tenant && { idCode: tenant.idCode }, isProject: true },
    })
    // A reply can carry an error without the call having thrown; throwing here sends both kinds
    // through the same catch.
    if (!result || result.error)
      throw new Failure(result?.error?.message ?? '', { code: result?.error?.code ?? 'noResult' })

    // Both waits share this one limit: if the first takes four minutes, the second has about six
    // left.
    const until = Date.now() + LONGEST_WAIT
    await sleep(FIRST_LOOK)
    await waitForServer(result, until)
    const object = { idCode: result.idCode }
    await executeBffAction(codes.applyTemplateInfo, {
      vars: { object, template: { idCode: template?.idCode }, templateInfo: { idCode: templateInfo.idCode } },
    })
    await waitForServer(result, until)
    await openEvent(result)
    await $utils.publish(PubsubTags.DEventToProject, result)
    await $utils.publish(PubsubTags.NewProjectByTemplate, result)
    hideLoading()
    return true
  } catch (error) {
    reportFailure(error)
    return false
  }
}
