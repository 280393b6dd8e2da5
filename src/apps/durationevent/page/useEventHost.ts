import { nextTick, reactive, shallowRef, type Ref } from 'vue'
import { dispatch, dispatchPath } from '@/apps/actions'
import { tellFailure } from '@/components/page/useActionRun'
import { usePage, type PageHandle } from '@/kit/pages'
import { actionSheet, hideLoading } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import type { ContentLink, DEvent } from '@/model/events'
import { $utils } from '@/services'
import type { DialogParams } from '@/services/pageInfo'
import type { CardView } from '@/services/viewService'
import { provideEvent, type EventContext, type FocusCtl, type Place } from '@/event/eventContext'
import { useLocalSettings } from './useLocalSettings'
import { useUploads } from './useUploads'

const { DC, getChildSettingKey_object, uiService, viewService } = $utils
const { KEY_contentLink_collapse, KEY_contentLink_content_expanded } = DC.settingKeys

const SETTLED_AFTER_MS = 500

interface ActionBody {
  sender?: PageHandle
  object?: { idCode?: string }
  vars?: Record<string, unknown>
}
/** An action that a card has run for it, by its record or by its path. */
interface Execution {
  action?: ActionRecord
  actionPath?: string
  body?: ActionBody
  onRefresh?(result: unknown): unknown
  onError?(error: unknown): unknown
}
export interface DateRequest {
  /** the other half stays as it is */
  only?: 'day' | 'time'
  date?: string
  time?: number
  marks?: { date: string; info: string }[]
  events?: { datetimeChange?(chosen: { date: string; time: number }): unknown; datetimeClose?(): unknown }
}
export interface ConflictRequest {
  title: string
  remarks: { date: string; remark: string }[]
  events?: { conflictClose?(): unknown }
}

/** By `order`; those without one come last. */
export const inOrder = (one: ActionRecord, two: ActionRecord) => (one.order || Infinity) - (two.order || Infinity) || 0

/** What only the page of an event can do about it, and what it does in its own way. */
export type EventPage = Pick<EventContext, 'changed' | 'refresh' | 'loaded'> & Partial<EventContext>

/** Serves the cards of an event. `report` hears what else they have to say. */
export function useEventHost(
  event: DEvent,
  body: Readonly<Ref<HTMLElement | null>>,
  own: EventPage,
  report: (name: string, data?: unknown) => unknown = () => undefined,
) {
  const page = usePage()
  const focusCtl = reactive<FocusCtl>({ focusId: '', detailId: '' })
  const settings = useLocalSettings(event)
  const context: EventContext = {
    devent: event,
    focusCtl,
    focus,
    popup: (view: CardView, params: DialogParams) => viewService.popupCard(page, view, params),
    arrange: settings.set,
    expand: (link, isExpanded) =>
      settings.set({ [getChildSettingKey_object(KEY_contentLink_collapse, link)]: isExpanded ? undefined : true }),
    uploading: useUploads(),
    ...own,
  }
  provideEvent(context)
  const datetime = shallowRef<DateRequest>()
  const conflict = shallowRef<ConflictRequest>()

  function focus({ focusId = '', detailId = '', cardId }: Place = {}) {
    Object.assign(focusCtl, { focusId, detailId })
    if (!cardId) return
    void nextTick(() => locate(cardId))
    setTimeout(() => locate(cardId), SETTLED_AFTER_MS)
  }
  /**
   * The same event may be open twice, so the card is looked for in this page only. It is there at once, since an editor
   * may open over the page, and again when the cards above it have got their contents.
   */
  const locate = (cardId: string) =>
    body.value?.querySelector(`#${CSS.escape(cardId)}`)?.scrollIntoView({ block: 'nearest' })

  async function execute({ action, actionPath, body: given = {}, onRefresh, onError }: Execution) {
    context.changed()
    const params = { ...given, sender: given.sender ?? page, object: given.object ?? event, vars: given.vars ?? {} }
    try {
      const done = action ? await uiService.executeAction(action, params) : await dispatchPath(actionPath!, params)
      onRefresh?.(done)
    } catch (error) {
      if (onError) onError(error)
      else tellFailure(error)
    }
  }

  async function showMenu({ actions = [], params = {} }: { actions?: ActionRecord[]; params?: ActionBody }) {
    hideLoading()
    const sorted = [...actions].sort(inOrder)
    if (!sorted.length) return
    const items = sorted.map(({ name = '' }) => name)
    const chosen = sorted[await actionSheet({ items, color: '#008AFF' })]
    const { sender = page, object = event, vars = {} } = params
    await chosen?.onExecute?.({ sender, object, vars: { devent: event, ...vars } })
  }

  const popup = ({ view, body: given, sender = page }: { view: CardView; body: object; sender?: PageHandle }) =>
    viewService.popupCard(sender, view, given)

  const handlers: Record<string, (data: never) => unknown> = {
    executeAction: execute,
    popupContentCard: popup,
    hideContentCard: ({ view }: { view: CardView }) => page.popups.get(view.container ?? 'popupCardContainer')?.close(),
    popupCardMenu: showMenu,
    popupMenu: showMenu,
    openCalendar: (request: DateRequest) => (datetime.value = request),
    sendMessageTo: (vars: never) => dispatch('apps/message/sendToEvent', { object: event, vars }).catch(tellFailure),
    openConflict: (request: ConflictRequest) => (conflict.value = request),
    setFocusId: focus,
    contentChanged: ({ changeMode }: { changeMode?: number }) => context.changed(changeMode),
    refresh: context.refresh,
    linkContentLoaded: context.loaded,
    updateUploadState: context.uploading,
    setLinkExpand: (link: ContentLink & { collapse?: boolean }) => context.expand(link, !link.collapse),
    setContentExpand: (link: ContentLink & { contentExpanded?: boolean }) =>
      settings.set({
        [getChildSettingKey_object(KEY_contentLink_content_expanded, link)]: link.contentExpanded ? undefined : false,
      }),
    updateLocalSettings: ({ settings: values = {} }: { settings?: Record<string, unknown> }) =>
      settings.set(Object.fromEntries(Object.entries(values).map(([name, value]) => [name, value || undefined]))),
  }

  /** What a card, a menu or a popup of the event reports. */
  const notice = (name: string, data?: unknown) =>
    Object.hasOwn(handlers, name) ? handlers[name]!((data ?? {}) as never) : report(name, data)

  return { ...context, settings, datetime, conflict, notice }
}
