/*
 * Saves an event's title and content and switches it between finished and unfinished, telling
 * other views through published tags. The two ways differ in order: an edit is announced before
 * the server is asked and taken back if refused, a change of state is announced only after the
 * reply.
 */
import * as codes from '@/model/eventCodes'
import type { DEvent, TitleContent } from '@/model/events'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'
import { plain } from '../plainCalls'
import { PubsubTags } from '../tags'

export const saveTitleLinks = plain(codes.saveTitleLinks)

type SaveParams = CallParams<{ title?: string; content?: Partial<TitleContent> }>

const announce = (event: unknown) =>
  [PubsubTags.DEventTitleStateChanged, PubsubTags.DEventTitleBarRefresh].forEach(tag => void $utils.publish(tag, event))

/** After a refused change the views go back to what the server holds. */
async function announceStored(idCode?: string) {
  const { result } = await $utils.uiService.executeBffAction(codes.getEventSelf, { object: { idCode } })
  announce(result)
}

/** Views show the new title before the server has it. */
export async function saveEventContent(params: SaveParams): Promise<Reply<DEvent>> {
  announce(params.object)
  try {
    return await $utils.uiService.executeBffAction(codes.saveEventContent, params)
  } catch (error) {
    // Not awaited, and its own failure is swallowed, so the caller gets the error of the save
    // itself and gets it without delay.
    announceStored(params.object?.idCode).catch(() => undefined)
    throw error
  }
}

async function setState(code: typeof codes.finishEvent, params: CallParams): Promise<Reply<DEvent>> {
  const reply = await $utils.uiService.executeBffAction(code, params)
  // The reply's fields win over those the caller passed, so subscribers get the state that the
  // server returned.
  void $utils.publish(PubsubTags.DEventTitleStateChanged, { ...params.object, ...reply.result })
  return reply
}
export const finishDEvent = (params: CallParams): Promise<Reply<DEvent>> => setState(codes.finishEvent, params)
export const unfinishDEvent = (params: CallParams): Promise<Reply<DEvent>> => setState(codes.unfinishEvent, params)
