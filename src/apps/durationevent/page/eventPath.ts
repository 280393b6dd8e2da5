import type { DEvent } from '@/model/events'
import { cutTitle } from '@/event/utils/cutTitle'
interface Step {
  idCode: string
  title: string
}

/** What an event lies in: its project, and the event right above it. Whatever is between is "...", one step further up. */
export function pathOf({ root, parent }: Pick<DEvent, 'root' | 'parent'>): Step[] {
  if (!root?.idCode) return []
  if (!parent?.idCode || parent.idCode === root.idCode)
    return [{ idCode: root.idCode, title: cutTitle(root.title, 20) }]
  const between = parent.parent?.idCode
  return [
    { idCode: root.idCode, title: cutTitle(root.title, 8) },
    ...(between && between !== root.idCode ? [{ idCode: between, title: '...' }] : []),
    { idCode: parent.idCode, title: cutTitle(parent.title, 8) },
  ]
}
