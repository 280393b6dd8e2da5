import type { ActionRecord } from '../../src/model/actions'
import { contentSetting } from '../settings'

export interface ContentKind {
  title: string
  /** a character of the icon font */
  icon: string
  /** the card that draws the content; its path begins with "apps/" */
  viewPath: string
  contentPosition?: number
}

/** How a kind's content is sent where it isn't sent as it is stored. */
type ToContent = (stored: object) => object

const kinds = new Map<string, ContentKind>()

/** Makes a kind of content visible. A feature calls it once its card exists; links of other kinds aren't drawn. */
export function contentKind(classCode: string, kind: ContentKind) {
  kinds.set(classCode, kind)
  contentSetting('content.event', { [classCode]: kind })
}

const forms = new Map<string, ToContent>()
export const contentForm = (classCode: string, form: ToContent) => void forms.set(classCode, form)
export const contentData: (classCode: string, stored: object) => object = (classCode, stored) =>
  forms.get(classCode)?.(stored) ?? stored

export const cardOf = (classCode: string) => kinds.get(classCode)?.viewPath

/** Without this list a client shows its few default kinds only. */
export const shownKinds = (): ActionRecord[] =>
  [...kinds.keys()].map(classCode => ({ clientOptions: { classCode, visible: true } }))
