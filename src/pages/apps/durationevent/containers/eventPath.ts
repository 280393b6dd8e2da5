import type { DEvent } from '@/model/events'
import { DEventUtils } from '../utils'

interface Step {
  idCode: string
  title: string
}

const cut = (title = '', width: number) => {
  const start = DEventUtils.subByteString(title, width)
  return start.length < title.length ? `${start}...` : start
}

/** What an event lies in: its project, and the event right above it. Whatever is between is "...", one step further up. */
export function pathOf({ root, parent }: Pick<DEvent, 'root' | 'parent'>): Step[] {
  if (!root?.idCode) return []
  if (!parent?.idCode || parent.idCode === root.idCode) return [{ idCode: root.idCode, title: cut(root.title, 20) }]
  const between = parent.parent?.idCode
  return [
    { idCode: root.idCode, title: cut(root.title, 8) },
    ...(between && between !== root.idCode ? [{ idCode: between, title: '...' }] : []),
    { idCode: parent.idCode, title: cut(parent.title, 8) },
  ]
}
