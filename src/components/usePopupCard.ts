import { onBeforeUnmount, ref, shallowRef, type Ref } from 'vue'
import { usePage, type Handlers } from '@/kit/pages'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'

/** A card by its path, or one that the server chooses for a group and tag. */
export interface PopupView {
  viewPath?: string
  group?: string
  tag?: string
}
export interface PopupParams {
  object?: Partial<ObjectRecord> | null
  vars?: Record<string, unknown>
  events?: Handlers
}
export interface PopupOptions {
  /** a tap beside the card asks it to close */
  maskClick?: boolean
  animation?: boolean
}
type PopupResult = 'confirm' | 'cancel' | 'close'

interface Card {
  __beforeClose(question: { isCancel: boolean }): Promise<void>
  hasCard(): boolean
}
interface Defaults {
  name?: string
  view?: PopupView
  params?: PopupParams
  options?: PopupOptions
  type?: string
}

/** One card at a time, mounted anew for every popup. Whoever opened it always hears "close", with the reason. */
export function usePopupCard(
  defaults: Defaults,
  card: Ref<Card | null>,
  notice: (name: string, data: unknown, view: PopupView) => void,
) {
  const isOpen = ref(false)
  const shown = shallowRef({
    turn: 0,
    view: {} as PopupView,
    viewPath: '',
    params: {} as PopupParams,
    options: {} as PopupOptions,
  })
  let result: PopupResult = 'close'
  /** the popup that is being asked whether it may close */
  let asked = 0

  /** Nothing of the last popup stays but its object, which an opener may leave out when it goes on with it. */
  function popup(view = defaults.view ?? {}, params = defaults.params ?? {}, options: PopupOptions = {}) {
    close()
    const object = params.object ?? shown.value.params.object
    shown.value = {
      turn: shown.value.turn + 1,
      view: { ...view },
      viewPath: view.viewPath ?? '',
      params: { ...params, object },
      options: { ...defaults.options, ...options },
    }
    result = 'close'
    isOpen.value = true
    report('open', { show: true, type: defaults.type })
    if (!view.viewPath && view.group) void chooseCard(view.group, view.tag)
    return 0
  }

  async function chooseCard(group: string, tag?: string) {
    const { turn, params } = shown.value
    const isCurrent = () => isOpen.value && shown.value.turn === turn
    try {
      const { result: views } = await $utils.uiService.queryCardView({ group, tag }, { object: params.object })
      const [chosen] = views ?? []
      if (!chosen || !isCurrent()) return
      const { view } = shown.value
      shown.value = { ...shown.value, view: Object.assign(view, chosen), viewPath: chosen.viewPath ?? '' }
    } catch (error) {
      if (!isCurrent()) return
      showFailure(error)
      close()
    }
  }

  function report(name: string, data?: unknown) {
    const { view, params } = shown.value
    notice(name, data, view)
    params.events?.[name]?.(data)
  }

  function close() {
    if (!isOpen.value) return
    isOpen.value = false
    report('close', { show: false, type: defaults.type, result })
  }

  function onCardEvent(name: string, data?: unknown) {
    const { turn } = shown.value
    const isAnswer = name === 'confirm' || name === 'cancel'
    if (isAnswer) result = name
    try {
      report(name, data)
    } finally {
      // an answer may have popped up the next card here already
      if (isAnswer && shown.value.turn === turn) close()
    }
  }

  /** Closes unless the card wants to stay. While it thinks, or asks the user, further taps change nothing. */
  async function onClose() {
    const { turn } = shown.value
    if (asked === turn) return
    asked = turn
    const question = { isCancel: false }
    try {
      await card.value?.__beforeClose(question)
    } finally {
      asked = 0
    }
    if (!question.isCancel && shown.value.turn === turn) close()
  }

  /** Where no card stands there is nothing to answer, so the mask must let the user out. */
  function onDismiss(by: 'mask' | 'backPress') {
    if (by === 'backPress' || shown.value.options.maskClick || !card.value?.hasCard()) return onClose()
  }

  const { popups } = usePage()
  const { name = 'popupCardContainer' } = defaults
  const host = { popup, close }
  popups.set(name, host)
  onBeforeUnmount(() => void (popups.get(name) === host && popups.delete(name)))

  return { shown, isOpen, popup, close, onClose, onCardEvent, onDismiss }
}
