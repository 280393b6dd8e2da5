import { expect, test } from 'vitest'
import { MemberClass } from '@/model/eventClasses'
import type { DEvent, EventMember } from '@/model/events'
import { fillSubject } from '@/services/session'
import { managedRows, plainRows, tagsOf, type ManagedRow } from './managedRows'

const me = { idCode: 'user@me', name: '周敏' }
const person = (name: string) => ({ idCode: `user@${name}`, name })
const member = (name: string, ...roles: string[]): EventMember => ({
  idCode: `member@${name}`,
  classCodes: [MemberClass.Member, ...roles],
  user: person(name),
})
const shown = (rows: ManagedRow[]) => rows.map(row => [row.user.name, ...tagsOf(row).map(({ text }) => text)].join(' '))

const an = member('安', MemberClass.Owner)
const [bai, chen] = [member('白'), member('陈')]
const creator = person('陈')

test.each<[string, Partial<DEvent>, managed: string[], plain: string[]]>([
  ['the owner comes first', { members: [chen, bai, an] }, ['安 创建人', '白', '陈'], ['安', '陈', '白']],
  [
    'without one a member who made it is the owner',
    { members: [bai, chen], creator },
    ['陈 创建人', '白'],
    ['陈', '白', '陈'],
  ],
  ['or its maker stands there for himself', { members: [bai], creator }, ['陈 创建人', '白'], ['陈', '白']],
  [
    'whoever is a member isn’t invited any more',
    {
      members: [an, bai],
      invitations: [bai, member('丁')].map(row => ({ ...row, classCodes: [MemberClass.Invitation] })),
    },
    ['安 创建人', '白', '丁 邀请中'],
    ['安', '白'],
  ],
  [
    'and who may join stands there too',
    { members: [an, bai], settings: { allowJoinBySelf: true } },
    ['安 创建人', '周敏', '白'],
    ['安', '白'],
  ],
])('%s', (_name, event, managed, plain) => {
  fillSubject(me)
  expect(shown(managedRows(event as DEvent, me, true))).toEqual(managed)
  expect(plainRows(event as DEvent, true).map(({ user }) => user.name)).toEqual(plain)
})
