import type { Ref } from 'vue'
import type { FileEntry } from '@/components/attachments/options'
import { withLateMark } from '@/components/page/lateMark'
import { usePage } from '@/kit/pages'
import { toast } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import { MESSAGE_MENU, type Message, type Topic } from '@/model/messages'
import { $utils } from '@/services'
import { isRefusal, showFailure } from '@/services/failure'
import { silently } from '@/services/gateway'
import { ageOf } from '@/services/chat/messageTime'
import { offerCopy } from '../writing/offerCopy'
import { sameMessage } from './messageOrder'
import { isMine, stateOf } from './messageTexts'

const { DC, uiService } = $utils
const RECALL_WITHIN = 120_000

/**
 * What can be done with a message: what the server offers for it, and taking one's own back as long as that is allowed.
 * Some of it the room does itself.
 */
export function useMessageMenu(
  topic: Topic,
  messages: Readonly<Ref<Message[]>>,
  own: Record<string, (message: Message) => unknown>,
) {
  const page = usePage()

  async function load(message: Message): Promise<ActionRecord[]> {
    if (stateOf(message)) return []
    const { result } = await uiService.queryAction(
      { group: DC.GroupSovf.menu, tag: MESSAGE_MENU },
      { object: { idCode: message.idCode, classCodes: message.classCodes } },
    )
    const isFresh = ageOf(message) < RECALL_WITHIN
    const recall = {
      functionType: 3,
      functionCode: 'apps/message/cancelMessage',
      name: '撤回',
      icon: 'e671',
      order: 9980,
    }
    return [...(result ?? []), ...(isMine(message) && isFresh ? [recall] : [])]
  }

  const run = (message: Message) => async (action: ActionRecord) => {
    // it may have been recalled while its menu was open
    const state = stateOf(messages.value.find(sameMessage(message)) ?? message)
    if (state) return toast(state)
    if (action.onExecute) return action.onExecute()
    const here = own[action.functionCode ?? '']
    if (here) return here(message)
    await uiService.executeAction(action, { sender: page, object: message, vars: { topic } }).catch(showFailure)
  }

  return async (message: Message, event: Event, ofFile: FileEntry[] = []) => {
    const own = ofFile.map(({ name, run: onExecute }) => ({ name, onExecute }))
    try {
      const actions = [...own, ...(await withLateMark(silently(() => load(message))))]
      await uiService.showPopMenu(page, { actions, events: { confirm: run(message) } }, event)
    } catch (error) {
      // without a network there is still something that the phone does by itself
      if (isRefusal(error) || !(message.content.text || ofFile.length)) return showFailure(error)
      await offerCopy(message, ofFile)
    }
  }
}
