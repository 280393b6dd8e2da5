import { cover } from './covers'
import { whenIdle } from './idle'
import { late } from './late'
import type * as Screen from './voicesScreen'

export interface ModalOptions {
  title?: string
  /** with `editable`, what the text field holds at first */
  content?: string
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
  editable?: boolean
  placeholder?: string
  maxLength?: number
}
export interface ModalAnswer {
  confirm: boolean
  text?: string
  /** a back press closed the question: neither of its buttons was chosen */
  dismissed?: boolean
}
export interface SheetOptions {
  title?: string
  items: string[]
  /** a small second line for each item */
  notes?: string[]
  color?: string
  cancelText?: string
}

const load = late(() => import('./voicesScreen'))

/** Raised by each toast and mark, so that one that is still loading doesn't show after its time. */
let turn = 0
let isLoading = false

function showNow(show: (on: typeof Screen) => void) {
  const mine = ++turn
  load().then(
    on => mine === turn && show(on),
    () => undefined,
  )
}

/** Questions wait for each other: two at once would leave one without an answer. */
let lastAnswer: Promise<unknown> = Promise.resolve()
let openQuestions = 0
export function ask<T>(question: (on: typeof Screen) => Promise<T>): Promise<T> {
  openQuestions++
  const uncover = cover()
  const answer = lastAnswer.then(async () => question(await load()))
  lastAnswer = answer
    .catch(() => undefined)
    .then(() => {
      openQuestions--
      uncover()
    })
  return answer
}

/** A back press belongs to the question on the screen first; false when there is none. */
export function dismissQuestion(): boolean {
  if (openQuestions)
    load().then(
      on => on.dismissQuestion(),
      () => undefined,
    )
  return openQuestions > 0
}

export const voices = {
  toast(text: string, { duration = 2000 }: { duration?: number } = {}) {
    isLoading = false
    showNow(on => on.showToast(text, duration))
  },
  showLoading(title = '', { mask = false }: { mask?: boolean } = {}) {
    isLoading = true
    showNow(on => on.showMark(title, mask))
  },
  /** Takes away a loading mark and nothing else: a toast that came after it stays. */
  hideLoading() {
    if (!isLoading) return
    isLoading = false
    showNow(on => on.hideMark())
  },
  modal: (options: ModalOptions): Promise<ModalAnswer> => ask(on => on.modal(options)),
  actionSheet: (options: SheetOptions): Promise<number> => ask(on => on.actionSheet(options)),
}

export const toast: typeof voices.toast = (...said) => voices.toast(...said)
export const showLoading: typeof voices.showLoading = (...said) => voices.showLoading(...said)
export const hideLoading = () => voices.hideLoading()
export const modal: typeof voices.modal = options => voices.modal(options)
/** Answers the index of the chosen item, -1 when dismissed. */
export const actionSheet: typeof voices.actionSheet = options => voices.actionSheet(options)

/** Fetches the voices before the first one is needed, without taking time from the page that is being drawn. */
export const preloadVoices = () => whenIdle(() => load().catch(() => undefined))
