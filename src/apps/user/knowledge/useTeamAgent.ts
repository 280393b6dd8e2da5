/*
 * Looks up the public assistant of a team and opens the chat page with it. find fills agent and
 * ask reads it, so ask may be called only while agent is set.
 */
import { ref } from 'vue'
import { navigateTo } from '@/kit/pages'
import { getPublicAIAgent, type AIAgent } from '@/model/aiChat'
import { KnowledgeClass } from '@/model/knowledge'
import type { TeamRecord } from '@/model/teams'
import { $utils } from '@/services'

const { isClass, objectToUrl, qnLogs, uiService } = $utils

/** The assistant that answers from what a workspace publishes, if it has one. */
export function useTeamAgent() {
  const agent = ref<AIAgent>()

  async function find(team: TeamRecord) {
    // Both the class and the switch are needed; otherwise nothing is requested and the agent of an
    // earlier team is cleared.
    if (!isClass(team, KnowledgeClass.Public) || !team.enableAIServiceAgent) return (agent.value = undefined)
    const object = { idCode: team.idCode }
    const asked = uiService.executeBffAction(getPublicAIAgent, { object })
    // A failure is logged, not thrown. Of several assistants the first is taken, and an empty list
    // leaves agent undefined.
    agent.value = (await asked.catch(error => qnLogs.log('getPublicAIAgent', error)))?.result[0]
  }

  function ask({ idCode }: TeamRecord) {
    const { name, url, agentId } = agent.value!
    const params = { name, url, botId: agentId, bizObjectId: idCode, tenantIdCode: idCode }
    return navigateTo(objectToUrl('/pages/apps/common/pages/FrmAIChat', params))
  }

  return { agent, find, ask }
}
