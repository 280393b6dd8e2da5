/*
 * Puts five people, one for each possible mark, through partnerMark and memberMark. Both must give
 * the same five answers, though one draws on partners and requests and the other on a team's
 * members and invitations.
 */
import { expect, test } from 'vitest'
import { MemberClass } from '@/model/eventClasses'
import { memberMark, partnerMark } from './marks'

const [own, partner, asked, picked, free] = ['1', '2', '3', '4', '5'].map(phone => ({ name: phone, phone }))
/**
 * Phone 1 is also among the partners and phone 2 also among the requested, so the marks come out
 * right only if the checks run in that order.
 */
const known = { ownPhone: '1', partners: new Set(['1', '2']), requested: new Set(['2', '3']), chosen: [picked!] }

test('a person is marked by the first thing that keeps him from being invited', () => {
  const people = [own!, partner!, asked!, picked!, free!]
  expect(people.map(person => partnerMark(person, known))).toEqual(['(自己)', '已添加', '已邀请', '已选择', ''])

  const user = (phone: string) => ({ idCode: `user@${phone}`, phone })
  const team = {
    idCode: 'team',
    members: [{ user: user('2'), classCodes: [MemberClass.Member] }, { user: user('3') }],
    invitations: [{ idCode: 'i', classCodes: [], user: user('6') }],
  }
  expect(people.map(person => memberMark(person, known, team))).toEqual(['(自己)', '已添加', '已邀请', '已选择', ''])
  // With an idCode the empty phone isn't compared: user@6 matches the invitation by idCode alone.
  expect(memberMark({ name: '', phone: '', idCode: 'user@6' }, known, team)).toBe('已邀请')
})
