/*
 * Opens the chat page for an event, with the agent's data and the event's ids in the page's
 * address. The agent must be given in vars; an event without a tenant sends an empty id for it.
 */
import { navigateTo } from '@/kit/pages'
import type { AIAgent } from '@/model/aiChat'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'

/** Opens a talk about an event. Each event has its own. */
export async function askAssistant({ object, vars }: CallParams<{ agent: AIAgent }>): Promise<void> {
  const { idCode, tenant } = object as DEvent
  const { name, url, agentId } = vars!.agent
  const params = { name, url, botId: agentId, bizObjectId: idCode, tenantIdCode: tenant?.idCode ?? '' }
  await navigateTo($utils.objectToUrl('/pages/apps/common/pages/FrmAIChat', params))
}
