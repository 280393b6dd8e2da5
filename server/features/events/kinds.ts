import type { ActionRecord } from '@/model/actions'
import type { Call } from '../../answers'
import { contentSetting } from '../../settings'
import type { ContentRow } from './tables'

export interface ContentKind {
  title: string
  /** a character of the icon font */
  icon: string
  /** the card that draws the content; its path begins with "apps/" */
  viewPath: string
  /** the one that draws it in a snapshot, if that is another */
  snapshotPath?: string
  contentPosition?: number
  /** the card has a head of its own */
  hidesTitle?: boolean
}

/** How a kind's content is sent where it isn't sent as it is stored, and to whom. */
type ToContent = (stored: object, link: ContentRow, caller: Pick<Call, 'server' | 'user'>) => object

const kinds = new Map<string, ContentKind & { order: number }>()

/**
 * Makes a kind of content visible. A feature calls it once its card exists; links of other kinds aren't drawn. By
 * `order` stand the marks of what a task holds.
 */
export function contentKind(classCode: string, kind: ContentKind, order: number) {
  kinds.set(classCode, { ...kind, order })
  contentSetting('content.event', { [classCode]: kind })
}

const forms = new Map<string, ToContent>()
export const contentForm = (classCode: string, form: ToContent) => void forms.set(classCode, form)
export const contentData: ToContent = (stored, link, caller) => forms.get(link.kind)?.(stored, link, caller) ?? stored

export function cardOf(classCode: string, frozen: boolean) {
  const kind = kinds.get(classCode)
  return (frozen && kind?.snapshotPath) || kind?.viewPath
}

export const hidesTitle = (classCode: string) => !!kinds.get(classCode)?.hidesTitle

/** Without this list a client shows its few default kinds only. */
export const shownKinds = (): ActionRecord[] =>
  [...kinds]
    .sort(([, one], [, other]) => one.order - other.order)
    .map(([classCode]) => ({ clientOptions: { classCode, visible: true } }))
