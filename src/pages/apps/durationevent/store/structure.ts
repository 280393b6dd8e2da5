/*
 * Hands two tree queries to `plain` and opens two views on an event. One view is a popup card
 * beside the calling page. The other is a dialog whose promise settles when its `back` event
 * fires.
 */
import { currentPage } from '@/kit/pages'
import type { DEvent } from '@/model/events'
import * as codes from '@/model/moving'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'

import { plain } from '../plainCalls'

export const getNavTreeByProject = plain(codes.getNavTreeByProject)
export const getNavTreeByEvent = plain(codes.getNavTreeByEvent)

type OfEvent = CallParams & { object: DEvent }

/** Leads to another event of the same project. */
export async function showDEventSubEvent({ sender, object }: OfEvent): Promise<void> {
  // A call without a sender falls back on the current page. The function resolves without waiting
  // for a choice in the card.
  $utils.viewService.popupCard(
    sender ?? currentPage()!,
    { viewPath: 'apps/durationevent/cards/CrdProjectEventTree', container: 'popupEditorContainer' },
    { object },
  )
}

/** Draws an event with everything that stands below it. */
export const viewStructure = ({ sender, object }: OfEvent): Promise<unknown> =>
  new Promise(back =>
    $utils.uiService.showDialog(
      sender,
      { size: 'middle', title: '项目总览' },
      { object, view: { viewPath: 'durationevent/pages/FrmDEventStructure' }, events: { back } },
    ),
  )
