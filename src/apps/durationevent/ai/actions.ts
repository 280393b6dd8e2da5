import { navigateTo } from '@/kit/pages'
import type { AIAgent } from '@/model/aiChat'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { askDialog } from '@/services/dialogs'
import type { CallParams } from '@/services/params'

/** Opens a talk about an event. Each event has its own. */
export async function askAssistant({ object, vars }: CallParams<{ agent: AIAgent }>): Promise<void> {
  const { idCode, tenant } = object as DEvent
  const { name, url, agentId } = vars!.agent
  const params = { name, url, botId: agentId, bizObjectId: idCode, tenantIdCode: tenant?.idCode ?? '' }
  await navigateTo($utils.objectToUrl('/pages/apps/common/pages/FrmAIChat', params))
}

/** Opens an assistant that drafts something for an event. Rejects when the user leaves without applying it. */
const showDraft =
  (dialog: string, title: string) =>
  ({ sender, object, vars }: CallParams): Promise<{ modalResult: string }> =>
    askDialog(
      { sender, object, vars: { ...(vars as object) }, view: { viewPath: `durationevent/dialogs/${dialog}`, title } },
      { size: 'middle', title },
    )

export const showAiPlan = showDraft('DlgAIPlanEditor', '智能规划')
export const showAiWbs = showDraft('DlgAIWbsEditor', '规划助手')
export const showAiResult = showDraft('DlgAIResultEditor', '内容扩写助手')
export const showAiCheckList = showDraft('DlgAICheckListEditor', '检查清单助手')
export const showAiReport = showDraft('DlgAIReportEditor', '汇报助手')
