import { inject, provide, type InjectionKey } from 'vue'
import type { DEvent } from '@/model/events'

/** What the user works on inside an event. Cards read it; they change it by the notice "setFocusId". */
export interface FocusCtl {
  /** the content link, or the event itself for its title; empty for nothing */
  focusId: string
  /** an item or a row inside it */
  detailId: string
}

/** As `detailId`: whoever sees it in the list that has the focus begins a new item there. */
export const NEW_ITEM = 'new'

/** What an event shares with everything that is drawn below it. The same records for as long as the page stands. */
export interface EventContext {
  devent: DEvent
  focusCtl: FocusCtl
}

const EVENT: InjectionKey<EventContext> = Symbol('event')

export const provideEvent = (context: EventContext) => provide(EVENT, context)

/** Undefined for a card that stands outside an event, such as one in a popup. */
export const useEvent = () => inject(EVENT, undefined)

/** What a project, draft or template is decided by its top: its sub-events follow. */
export const rootOf = (event?: Partial<DEvent> | null) => (event?.root?.idCode ? event.root : event)
