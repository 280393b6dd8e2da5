import type { ActionRecord } from './actions'
import { bff, query } from './codes'
import type { ObjectRecord } from './objects'

/** Something that a message lets its reader do. */
export interface CardOperation extends ActionRecord {
  idCode?: string
}

export interface MessageOption {
  idCode: string
  name?: string
  /** ticked */
  selected?: boolean
  /** what is sent for it */
  selectedResult?: unknown
}

/** What a message's card works on. The server fills it for the reader who asks. */
export interface MessageCardRecord extends ObjectRecord {
  iconImageUrl?: string
  _tagInfo?: { title?: string; name?: string }
  operationList?: CardOperation[]
  linkList?: CardOperation[]
  optionList?: MessageOption[]
  /** only one of them can be ticked */
  single?: boolean
  operations?: { operationList?: CardOperation[] }
  /** the name under which the ticked options are sent */
  paramCode?: string
  /** the reader has answered, by the function named here */
  disabled?: boolean
  disabledLabel?: string
  selectedFunction?: string
}

type ById = { idCode: string }
export const queryOperations = query<ById, MessageCardRecord>('kelbo.base.settings.message-operations')
export const queryOperationsWithLinks = query<ById, MessageCardRecord>(
  'kelbo.base.settings.message-operations-with-link',
)
export const queryOptions = query<ById, MessageCardRecord>('kelbo.base.settings.message-options')
export type CardQuery = typeof queryOperations

export type CardState = Pick<MessageCardRecord, 'idCode' | 'disabled' | 'disabledLabel' | 'selectedFunction'>
export const setOperationDone = bff<{ object: CardState }>('kelbo.base.settings.message.operation.set')

/** What a message's `tag` says about its card. */
export const MessageTag = {
  buttons: 'message.buttons',
  buttonsWithLinks: 'message.buttonsWithLinks',
  links: 'message.links',
  options: 'message.options',
} as const
export type MessageTag = (typeof MessageTag)[keyof typeof MessageTag]
