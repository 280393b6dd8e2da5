import { dispatch } from '@/apps/actions'
import { tellLinked } from '@/components/links/changeLinks'
import { currentPage } from '@/kit/pages'
import type { Based } from '@/model/based'
import * as codes from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { copyOf } from '@/services/eventCopies/eventCopiesInUse'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'
import { plain } from '../plainCalls'
import { PubsubTags } from '@/event/tags'
import { openTextEditor } from '../texts/openTextEditor'
import { tellRefused } from './tellRefused'

export const saveTitleLinks = plain(codes.saveTitleLinks)
export const setCover = plain(codes.setCover)
export const updateEventState = plain(codes.updateEventState)

type TitleParams = CallParams<void> & { object: Pick<DEvent, 'idCode' | 'classCodes' | 'title'> }
type SaveParams = CallParams<codes.EventText & Based<codes.EventText>> & { object: DEvent }

const announce = (event: DEvent) =>
  [PubsubTags.DEventTitleStateChanged, PubsubTags.DEventTitleBarRefresh].forEach(tag => void $utils.publish(tag, event))

/** What the server holds or, when it can't be reached, what it held when the event was last loaded. */
async function storedEvent(idCode: string): Promise<DEvent | undefined> {
  try {
    return (await $utils.uiService.executeBffAction(codes.getEventSelf, { object: { idCode } })).result
  } catch {
    const copy = await copyOf({ idCode })
    return copy && { ...copy.self, idCode }
  }
}

/** Views show the change before the server has it, and go back when it isn't saved. */
async function announced<Result>(object: DEvent, save: () => Promise<Result>): Promise<Result> {
  announce(object)
  try {
    return await save()
  } catch (error) {
    tellRefused(object, error)
    if (object.idCode) void storedEvent(object.idCode).then(stored => stored && announce(stored))
    throw error
  }
}

export const saveEventContent = (params: SaveParams): Promise<Reply<DEvent>> =>
  announced(params.object, () => $utils.uiService.executeBffAction(codes.saveEventContent, params))
export const setDEventTitle = (params: TitleParams): Promise<Reply<void>> =>
  announced(params.object, () => $utils.uiService.executeBffAction(codes.setEventTitle, params))

async function setState(code: typeof codes.finishEvent, params: CallParams): Promise<Reply<DEvent>> {
  const reply = await $utils.uiService.executeBffAction(code, params).catch(error => {
    tellRefused(params.object as DEvent, error)
    throw error
  })
  void $utils.publish(PubsubTags.DEventTitleStateChanged, { ...params.object, ...reply.result })
  return reply
}
/**
 * Edits the title, text and files of an event over its page, or on a page of their own where nothing can pop up. Rejects
 * without a reason when nothing was changed.
 */
export async function editCard({ sender, object }: CallParams & { object: DEvent }): Promise<void> {
  const page = sender ?? currentPage()!
  const view = { viewPath: 'apps/durationevent/cards/CrdEventCardEditor', container: 'popupEditorContainer' } as const
  if (!page.popups.has(view.container)) return (await openTextEditor(object)) ? undefined : Promise.reject()
  await new Promise<void>((changed, left) =>
    $utils.viewService.popupCard(page, view, {
      object,
      events: { contentChanged: () => changed(), close: () => left() },
    }),
  )
}

/** Asks for a film that belongs to the event's text. */
export async function addVideoLink({ object }: CallParams & { object: DEvent }): Promise<void> {
  const { result } = await $utils.uiService.executeBffAction(codes.getEventSelf, { object: { idCode: object.idCode } })
  await dispatch('apps/common/showAddVideoLink', {
    object: result.content!,
    saveAction: 'apps/durationevent/saveTitleLinks',
  })
  tellLinked(object)
}

export const finishDEvent = (params: CallParams): Promise<Reply<DEvent>> => setState(codes.finishEvent, params)
export const unfinishDEvent = (params: CallParams): Promise<Reply<DEvent>> => setState(codes.unfinishEvent, params)
