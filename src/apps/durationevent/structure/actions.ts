import { currentPage } from '@/kit/pages'
import type { ContentLink, DEvent } from '@/model/events'
import * as codes from '@/model/moving'
import { $utils } from '@/services'
import { askDialog } from '@/services/dialogs'
import type { CallParams } from '@/services/params'

import { plain } from '../plainCalls'

export const getNavTreeByProject = plain(codes.getNavTreeByProject)
export const getNavTreeByEvent = plain(codes.getNavTreeByEvent)

type OfEvent = CallParams & { object: DEvent }

const popped =
  (card: string) =>
  async ({ sender, object }: OfEvent): Promise<void> =>
    $utils.viewService.popupCard(
      sender ?? currentPage()!,
      { viewPath: `apps/durationevent/cards/${card}`, container: 'popupEditorContainer' },
      { object },
    )
/** Leads to another event of the same project. */
export const showDEventSubEvent = popped('CrdProjectEventTree')
/** The results of an event, without everything else in it. */
export const showDEventResult = popped('CrdResultList')

/** Opens a dialog from which nothing but the way back leads. */
const viewed =
  (viewPath: string, title: string) =>
  ({ sender, object, vars }: CallParams<Record<string, unknown>>): Promise<unknown> =>
    new Promise(back =>
      $utils.uiService.showDialog(
        sender,
        { size: 'middle', title },
        { object: object as DEvent, vars, view: { viewPath }, events: { back } },
      ),
    )
/** Draws an event with everything that stands below it. */
export const viewStructure = viewed('durationevent/pages/FrmDEventStructure', '项目总览')
export const viewDraft = viewed('durationevent/dialogs/DlgEventDraftList', '草稿箱')
/** What the app has noted down since it was started. */
export const showLogs = viewed('durationevent/dialogs/DlgLogList', '查看日志')

/** Lets the user say which tasks of an event wait for which. */
export const showSetPreEvents = ({
  sender,
  object,
  vars,
}: CallParams<Record<string, unknown>>): Promise<{ object: DEvent }> =>
  askDialog(
    { sender, object, vars, view: { viewPath: 'durationevent/dialogs/DlgSetPreEvents' } },
    { size: 'middle', title: '设置前置项' },
  )

/** Lets the user sort the tasks of a list. */
export const showSetListOrder = ({ sender, object }: CallParams & { object: ContentLink }): Promise<unknown> =>
  new Promise(back =>
    $utils.uiService.showDialog(
      sender,
      { size: 'middle', title: '调整顺序' },
      {
        object: { idCode: object.content?.idCode ?? object.idCode },
        view: { viewPath: 'durationevent/dialogs/DlgSetListOrder' },
        events: { back },
      },
    ),
  )

/** The events of a project, on the page that the server names for them. */
export async function showRelatedEvents({ sender, vars }: CallParams<{ event: DEvent }>): Promise<void> {
  await $utils.uiService.enterField({ group: $utils.DC.GroupSovv.listPage }, { sender, object: vars!.event })
}
