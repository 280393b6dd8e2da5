import { toast } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import { unpostEvent } from '@/model/knowledge'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'
import { showSetSettings } from '../contents/rightsActions'

/** Tells the followers of the event's workspace about it, once the user has said who may see what. */
export async function post(params: CallParams & { object: DEvent }): Promise<DEvent> {
  const event = await showSetSettings({
    ...params,
    vars: { needPost: true, showLevel: true },
  })
  toast('动态发布成功')
  return event
}

export async function unpost({ object }: CallParams & { object: DEvent }): Promise<Reply<void>> {
  const reply = await $utils.uiService.executeBffAction(unpostEvent, { object: { idCode: object.idCode } })
  toast('已撤回动态')
  return reply
}
