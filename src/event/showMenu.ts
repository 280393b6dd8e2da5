import type { PageHandle } from '@/kit/pages'
import { actionSheet, hideLoading } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import type { DEvent } from '@/model/events'
import type { ObjectRecord } from '@/model/objects'

/** By `order`; those without one come last. */
export const inOrder = (one: ActionRecord, two: ActionRecord) => (one.order || Infinity) - (two.order || Infinity) || 0

let isOpen = false

/** Lets the user choose what to do with something that belongs to an event. */
export async function showMenu(
  sender: PageHandle,
  actions: ActionRecord[],
  object: Partial<ObjectRecord>,
  devent?: DEvent,
) {
  hideLoading()
  const sorted = [...actions].sort(inOrder)
  // whoever tapped again while a menu was on its way has it already
  if (!sorted.length || isOpen) return
  isOpen = true
  const items = sorted.map(({ name = '' }) => name)
  const chosen = sorted[await actionSheet({ items, color: '#008AFF' }).finally(() => (isOpen = false))]
  await chosen?.onExecute?.({ sender, object, vars: { devent } })
}
