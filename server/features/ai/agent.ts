import { getPublicAIAgent } from '@/model/aiChat'
import { EventClass } from '@/model/eventClasses'
import { answer } from '../../answers'
import { eventAction, menu } from '../../menus'
import { BOT_PATH, BotId } from './bot'
import { SYSTEM_TEAM } from '../knowledge/knowledge'

const agent = (agentId: string) => ({ name: '智能助手', url: BOT_PATH, agentId })
answer(getPublicAIAgent, ({ object }) => (object.idCode === SYSTEM_TEAM ? [agent(BotId.guide)] : []))

/** Assistants have a tool box of their own: their order begins at 5000. */
const asking = eventAction('askAssistant', '问助手', 'ea04', 5000, {
  defaultParameters: { agent: agent(BotId.event) },
  clientOptions: { noChange: true },
})
menu({ group: 'cmd.content', tag: EventClass.Event }, () => [asking])
