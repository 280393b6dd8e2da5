import { FunctionType } from '@/model/constants'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as codes from '@/model/messageCards'
import type { CardOperation, MessageCardRecord } from '@/model/messageCards'
import { MessageTag } from '@/model/messageCards'
import { getClassCode } from '@/model/objects'
import { beginningOf } from '@/model/signs'
import { answer, refuse, type Call } from '../../answers'
import { tables } from '../../db'
import { contentSetting } from '../../settings'

/** What each reader has answered. Features that know it themselves say so in their card. */
tables(`
  CREATE TABLE IF NOT EXISTS messageCardStates (
    card TEXT NOT NULL, user TEXT NOT NULL, selectedFunction TEXT NOT NULL, label TEXT NOT NULL, PRIMARY KEY (card, user)
  ) WITHOUT ROWID;
`)

const card = (name: string) => ({ viewPath: `apps/message/cards/CrdMessageCard_${name}` })
contentSetting('content.message', {
  [EventClass.Event]: card('event'),
  [ContentClass.Link]: card('event'),
  [MessageTag.buttons]: card('buttons'),
  [MessageTag.buttonsWithLinks]: card('buttonsWithLinks'),
  [MessageTag.links]: card('links'),
  [MessageTag.options]: card('options'),
})

type Shown = Omit<MessageCardRecord, 'idCode'>
type Source = (call: Call, idCode: string) => Shown | undefined
const sources = new Map<string, { tag: MessageTag; source: Source }>()

/**
 * Lets messages carry something that their readers answer, named by its id. The feature says what the one who asks may
 * do with it now, and nothing where there is nothing to answer for him.
 */
export const messageCard = (classCode: string, tag: MessageTag, source: Source) =>
  void sources.set(classCode, { tag, source })

const shownFor = (call: Call, idCode: string) => sources.get(getClassCode(idCode))?.source(call, idCode)

/** What a message's content says to carry it. */
export const cardOf = (idCode: string) => ({ tag: sources.get(getClassCode(idCode))?.tag, data: { idCode } })
/** The same for what the caller could answer himself. */
export const answerableCard = (call: Call, idCode: string) => (shownFor(call, idCode) ? cardOf(idCode) : undefined)

export const operation = (functionCode: string, name: string, more?: Partial<CardOperation>): CardOperation => ({
  functionCode,
  functionType: FunctionType.Bff,
  name,
  ...more,
})

interface StateRow {
  selectedFunction: string
  label: string
}

function cardFor(call: Call<{ idCode: string }>): MessageCardRecord[] {
  const { idCode } = call.vars
  const shown = shownFor(call, idCode)
  const state = call.db.get<StateRow>(
    'SELECT selectedFunction, label FROM messageCardStates WHERE card = ? AND user = ?',
    idCode,
    call.user.idCode,
  )
  // an option may have been taken back, with the voices for it
  if (state && shown?.disabled !== false) {
    const { selectedFunction, label: disabledLabel } = state
    return [{ ...shown, idCode, disabled: true, selectedFunction, disabledLabel }]
  }
  return [{ idCode, ...(shown ?? { disabled: true, disabledLabel: '已失效' }) }]
}
answer(codes.queryOperations, cardFor)
answer(codes.queryOperationsWithLinks, cardFor)
answer(codes.queryOptions, cardFor)

/** Whether the caller hasn't answered yet, and still can. */
export const waitsForAnswer = (call: Call, idCode: string) =>
  !cardFor({ ...call, vars: { idCode } }).some(({ disabled }) => disabled)

/** For what was answered elsewhere, such as on the page of what it is about. */
export const closeCard = ({ db }: Pick<Call, 'db'>, card: string, user: string, label: string) =>
  db.insert('messageCardStates', { card, user, selectedFunction: '', label }, 'ignore')

const MOST_LABEL = 20
answer(codes.setOperationDone, ({ db, user, vars }) => {
  const { idCode, selectedFunction = '', disabledLabel = '' } = vars.object ?? {}
  if (!sources.has(getClassCode(idCode))) refuse('消息卡片不存在', 'message.notFound')
  db.run(
    `INSERT INTO messageCardStates (card, user, selectedFunction, label) VALUES (?1, ?2, ?3, ?4)
      ON CONFLICT DO UPDATE SET selectedFunction = ?3, label = ?4`,
    idCode,
    user.idCode,
    selectedFunction,
    beginningOf(disabledLabel, MOST_LABEL),
  )
})
