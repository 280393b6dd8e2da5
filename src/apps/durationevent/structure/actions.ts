import { currentPage } from '@/kit/pages'
import type { ContentLink, DEvent } from '@/model/events'
import * as codes from '@/model/moving'
import { $utils } from '@/services'
import { answerOf, ask } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { orderTasks } from '../moving/dialogs'
import { plain } from '../plainCalls'
import { sortTasks } from '../tasks/dialogs'
import { browseDrafts, browseLogs, browseStructure } from './dialogs'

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

/** These settle when the user leaves. */
export const viewStructure = ({ object }: { object: DEvent }): Promise<unknown> => ask(browseStructure, { object })
export const viewDraft = (): Promise<unknown> => ask(browseDrafts, {})
export const showLogs = (): Promise<unknown> => ask(browseLogs, {})

/** Lets the user say which tasks of an event wait for which. */
export const showSetPreEvents = ({ object }: { object: ContentLink }): Promise<{ object: DEvent }> =>
  answerOf(orderTasks, { object })

/** Lets the user sort the tasks of a list. */
export const showSetListOrder = ({ object }: { object: ContentLink }): Promise<unknown> =>
  ask(sortTasks, { object: { idCode: object.content?.idCode ?? object.idCode } })

/** The events of a project, on the page that the server names for them. */
export async function showRelatedEvents({ sender, vars }: CallParams<{ event: DEvent }>): Promise<void> {
  await $utils.uiService.enterField({ group: $utils.DC.GroupSovv.listPage }, { sender, object: vars!.event })
}
