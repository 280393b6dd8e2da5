import type { IconCode } from '@/components/icons/table'
import type { ActionRecord, ViewPath } from '@/model/actions'
import type { ListItem } from '@/model/eventCodes'
import type { Call } from '../../answers'
import { contentSetting } from '../../settings'
import type { ContentRow } from './tables'

export interface ContentKind {
  title: string
  icon: IconCode
  /** the card that draws the content; its path begins with "apps/" */
  viewPath: ViewPath
  /** the one that draws it in a snapshot, if that is another */
  snapshotPath?: ViewPath
  contentPosition?: number
  /** the card has a head of its own */
  hidesTitle?: boolean
}

/** What the server alone has to know of a kind. */
export interface KindRules {
  /** the fields that people fill in while they work, or all of it; the rest is planned, and goes into a template */
  answers?: string[] | 'all'
  /** an event has one of them that everybody sees */
  single?: boolean
}

/** How a kind's content is sent where it isn't sent as it is stored, and to whom. */
type ToContent = (stored: object, link: ContentRow, caller: Pick<Call, 'server' | 'user'>) => object

const kinds = new Map<string, ContentKind & { order: number }>()
const rules = new Map<string, KindRules>()

/**
 * Makes a kind of content visible. A feature calls it once its card exists; links of other kinds aren't drawn. By
 * `order` stand the marks of what a task holds.
 */
export function contentKind(classCode: string, kind: ContentKind, order: number, rule: KindRules = {}) {
  kinds.set(classCode, { ...kind, order })
  rules.set(classCode, rule)
  contentSetting('content.event', { [classCode]: kind })
}

/** What a content is called until somebody names it. */
export const usualTitle = (classCode: string) => kinds.get(classCode)?.title ?? ''

export const isSingle = (classCode: string) => !!rules.get(classCode)?.single

/** The fields of a content, or of one of its lines, as they were before anybody worked with them. */
export function planned(classCode: string, stored: object): Record<string, unknown> {
  const { answers = [] } = rules.get(classCode) ?? {}
  if (answers === 'all') return {}
  const answered = [...answers, 'lastModifyTime', 'lastModifyUser']
  return Object.fromEntries(Object.entries(stored).filter(([field]) => !answered.includes(field)))
}

const forms = new Map<string, ToContent>()
export const contentForm = (classCode: string, form: ToContent) => void forms.set(classCode, form)
export const contentData: ToContent = (stored, link, caller) => forms.get(link.kind)?.(stored, link, caller) ?? stored

type Details = (content: { idCode?: string }, caller: Pick<Call, 'server' | 'user'>) => object
const details = new Map<string, Details>()
/** What a kind's card asks for besides its content. Those records go on changing, so a snapshot keeps it too. */
export const contentDetails = (classCode: string, read: Details) => void details.set(classCode, read)
export const detailsOf = (classCode: string, ...asked: Parameters<Details>) => details.get(classCode)?.(...asked)

type ToLine = (item: ListItem, caller: Pick<Call, 'server' | 'user'>) => ListItem
const lines = new Map<string, ToLine>()
/** What a list of this kind says of each line beside its words. */
export const contentLines = (classCode: string, form: ToLine) => void lines.set(classCode, form)
export const lineOf = (classCode: string, ...asked: Parameters<ToLine>) => lines.get(classCode)?.(...asked) ?? asked[0]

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
