import { expect, test } from 'vitest'
import type { ConfirmList, Signer } from '@/model/contracts'
import { labelOf, lookOf, statusOf } from './signers'

const preparing = { needSend: true }
const asked = { createTime: '2026-12-20T02:00:00Z' }
const concluded = { ...asked, confirmed: true }
const revoking = { ...concluded, cancelling: true }

test.each<[string, Partial<ConfirmList>, Partial<Signer>, string, string]>([
  ['preparing', preparing, {}, '(移除)', 'todo'],
  ['preparing, already asked', preparing, { canConfirm: true }, '(待确认)', 'todo'],
  ['asked, mine', asked, { canConfirm: true }, '请确认', 'doing'],
  ['asked, of others', asked, {}, '(待确认)', 'todo'],
  ['concluded', concluded, { confirmed: true }, '已确认', 'done'],
  ['revoking, mine', revoking, { canConfirm: true }, '请确认撤销', 'doing'],
  ['revoking, of others', revoking, {}, '(待确认撤销)', 'todo'],
  ['revoking, agreed', revoking, { confirmed: true }, '已确认撤销', 'revoked'],
])('a signer while %s', (_phase, list, signer, text, look) => {
  const [contract, person] = [list as ConfirmList, signer as Signer]
  expect([labelOf(contract, person).text, lookOf(contract, person)]).toEqual([text, look])
})

test('the state is told with how many have signed', () => {
  const confirmList = [{ idCode: '1', confirmed: true }, { idCode: '2' }, { idCode: '3' }]
  const told = (list: Partial<ConfirmList>) => statusOf({ idCode: '', confirmList, ...list })
  expect(told({ ...asked, needSend: true })).toBe('')
  expect(told(asked)).toBe('签约确认中: 1 / 3')
  expect(told(concluded)).toBe('签约已确认: 1 / 3')
  expect(told(revoking)).toBe('签约撤销中: 0')
})
