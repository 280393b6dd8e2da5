import type { ActionRecord } from '../../src/model/actions'
import { getPublicAIAgent } from '../../src/model/aiChat'
import { FunctionType } from '../../src/model/constants'
import { EventClass } from '../../src/model/eventClasses'
import { answer } from '../answers'
import { menu } from '../menus'
import { BOT } from './aiBot'
import { SYSTEM_TEAM } from './knowledge'

const agent = { name: '智能助手', url: BOT.path, agentId: BOT.id }
answer(getPublicAIAgent, ({ object }) => (object.idCode === SYSTEM_TEAM ? [agent] : []))

/** Assistants have a tool box of their own: their order begins at 5000. */
const asking: ActionRecord = {
  functionCode: 'apps/durationevent/askAssistant',
  functionType: FunctionType.Client,
  name: '问助手',
  icon: 'ea04',
  order: 5000,
  defaultParameters: { agent },
  clientOptions: { noChange: true },
}
menu({ group: 'cmd.content', tag: EventClass.Event }, () => [asking])
