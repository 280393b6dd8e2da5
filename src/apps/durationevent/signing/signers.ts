import type { ConfirmList, Signer } from '@/model/contracts'

type Look = 'done' | 'revoked' | 'doing' | 'todo'

/** What a tap on a signer's label does. */
export type SignerAct = 'confirm' | 'confirmCancel' | 'remove' | ''

/**
 * | look    | when                                                  |
 * |---------|-------------------------------------------------------|
 * | done    | confirmed                                             |
 * | revoked | confirmed, and the contract is being revoked          |
 * | doing   | the user himself is asked                             |
 * | todo    | any other                                             |
 */
export function lookOf({ needSend, cancelling }: ConfirmList, { confirmed, canConfirm }: Signer): Look {
  if (confirmed) return cancelling ? 'revoked' : 'done'
  return canConfirm && !needSend ? 'doing' : 'todo'
}

export function labelOf(
  { needSend, cancelling }: ConfirmList,
  { confirmed, canConfirm }: Signer,
): { text: string; act: SignerAct } {
  const isDue = canConfirm && !needSend
  if (cancelling) {
    if (confirmed) return { text: '已确认撤销', act: '' }
    return isDue ? { text: '请确认撤销', act: 'confirmCancel' } : { text: '(待确认撤销)', act: '' }
  }
  if (confirmed) return { text: '已确认', act: '' }
  if (isDue) return { text: '请确认', act: 'confirm' }
  return needSend && !canConfirm ? { text: '(移除)', act: 'remove' } : { text: '(待确认)', act: '' }
}

/** "1 / 3" */
const tallyOf = (signers?: Signer[]) =>
  signers ? `${signers.filter(({ confirmed }) => confirmed).length} / ${signers.length}` : '0'

export function statusOf({ cancelling, confirmed, createTime, needSend, confirmList, cancelList }: ConfirmList) {
  if (cancelling) return `签约撤销中: ${tallyOf(cancelList)}`
  if (confirmed) return `签约已确认: ${tallyOf(confirmList)}`
  return createTime && !needSend ? `签约确认中: ${tallyOf(confirmList)}` : ''
}
