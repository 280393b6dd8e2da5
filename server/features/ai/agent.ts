import { getPublicAIAgent } from '@/model/aiChat'
import { EventClass } from '@/model/eventClasses'
import { answer } from '../../answers'
import type { ActionRecord } from '@/model/actions'
import { eventAction, menu, type MenuCall } from '../../menus'
import { eventRow, inTemplate } from '../events/access'
import { BOT_PATH, BotId } from './bot'
import { SYSTEM_TEAM } from '../knowledge/knowledge'

const agent = (agentId: string) => ({ name: '智能助手', url: BOT_PATH, agentId })
answer(getPublicAIAgent, ({ object }) => (object.idCode === SYSTEM_TEAM ? [agent(BotId.guide)] : []))

/** Nobody works in a template, so there is nothing to ask about it. */
export const inWork =
  (...actions: ActionRecord[]) =>
  ({ server, object }: MenuCall) => {
    const row = eventRow(server, object.idCode)
    return row && !inTemplate(server, row) ? actions : []
  }

/** Assistants have a tool box of their own: their order begins at 5000. */
const asking = eventAction('askAssistant', '问助手', 'ea04', 5000, {
  defaultParameters: { agent: agent(BotId.event) },
  clientOptions: { noChange: true },
})
menu({ group: 'cmd.content', tag: EventClass.Event }, inWork(asking))
