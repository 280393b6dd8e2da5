import { navigateTo } from '@/kit/pages'
import type { AIAgent } from '@/model/aiChat'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { answerOf } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import * as dialogs from './dialogs'

/** Opens a talk about an event. Each event has its own. */
export async function askAssistant({ object, vars }: CallParams<{ agent: AIAgent }>): Promise<void> {
  const { idCode, tenant } = object as DEvent
  const { name, url, agentId } = vars!.agent
  const params = { name, url, botId: agentId, bizObjectId: idCode, tenantIdCode: tenant?.idCode ?? '' }
  await navigateTo($utils.objectToUrl('/pages/apps/common/pages/FrmAIChat', params))
}

/** Opens an assistant that drafts something for an event. Rejects when the user leaves without applying it. */
const showDraft =
  (assistant: typeof dialogs.draftPlan) =>
  ({ object }: { object: DEvent }): Promise<dialogs.Drafted> =>
    answerOf(assistant, { object })

export const showAiPlan = showDraft(dialogs.draftPlan)
export const showAiWbs = showDraft(dialogs.draftTasks)
export const showAiResult = showDraft(dialogs.draftText)
export const showAiCheckList = showDraft(dialogs.draftChecks)
export const showAiReport = showDraft(dialogs.readReports)
