// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { EventClass, MemberClass } from '@/model/eventClasses'
import type { DEvent, EventMember } from '@/model/events'
import { $utils } from '@/services'
import { contentSettings } from '@/services/settings'
import { fillSubject } from '@/services/session'
import { DEventUtils } from './'

const user = (name: string) => ({ idCode: `u@${name}`, name })
const member = (name: string, ...roles: (keyof typeof MemberClass)[]): EventMember => ({
  idCode: `m@${name}`,
  classCodes: roles.map(role => MemberClass[role]),
  user: user(name),
})
const event = (more: Partial<DEvent>): DEvent => ({ idCode: 'e@1', ...more })
const me = '周敏'
fillSubject(user(me))

const names = (list: EventMember[]) => list.map(({ user }) => user.name).join(' ')

test.each<[order: string, ownerFirst: boolean, list: EventMember[]]>([
  ['丙 乙 甲', false, [member('甲', 'Observer'), member('丙', 'Owner'), member('乙', 'EventMember')]],
  ['陈 李 王', false, [member('王', 'EventMember'), member('李', 'EventMember'), member('陈', 'EventMember')]],
  [
    '赵 周敏 陈 李 王',
    true,
    [...'王李陈'].map(name => member(name, 'EventMember')).concat(member('赵', 'Owner'), member(me)),
  ],
  ['赵 周敏', true, [member(me, 'EventMember'), member('赵', 'Owner')]],
])('members stand as %s', (order, ownerFirst, list) => {
  for (const { user: known } of list) $utils.QNUserCache.updateUserInfo(known)
  DEventUtils.sortMembers(list, ownerFirst)
  expect(names(list)).toBe(order)
})

test('people who never registered are called as the inviter called them', () => {
  const guest = member('guest')
  $utils.QNUserCache.updateUserInfo({ ...guest.user, name: '未注册', phone: '137' })
  expect(DEventUtils.getMemberName({ ...guest, name: '刘畅' })).toBe('刘畅')
  expect(DEventUtils.getMemberName({ ...guest, name: '未注册' })).toBe('137')
})

const invitation = { idCode: 'i@1', user: user('客') }
const people = [member('李', 'Owner'), member('王', 'Executor'), member('陈')]

/** who is shown for an event, its member text, and whether others take part */
test.each<[what: string, event: DEvent, leader: string | undefined, text: string, others: boolean]>([
  [
    'the executor stands for loaded members',
    event({ members: people, invitations: [invitation] }),
    '王',
    '王 等4人',
    true,
  ],
  ['alone with oneself', event({ members: [member(me, 'Owner')] }), undefined, '', false],
  ['alone with somebody else', event({ members: [member('李', 'Owner')] }), '李', '李', false],
  ['a row without roles', event({ creator: user('李'), _memberCount: { count: 5 } }), '李', '李 等5人', true],
  [
    'a row with its leader',
    event({ leader: { user: user('陈') }, _executor: [{ user: user('王') }] }),
    '陈',
    '陈',
    false,
  ],
  ['nothing loaded', {} as DEvent, undefined, '', false],
])('%s', (_, shown, leader, text, others) => {
  expect(DEventUtils.getShowLeader(shown).name).toBe(leader)
  expect(DEventUtils.getMembersShow(shown)).toBe(text)
  expect(DEventUtils.haveOthers(shown)).toBe(others)
})

test('roles are read from the members, and from the row while they aren’t loaded', () => {
  const mine = { user: user(me) }
  const row = event({ _owner: [mine], _executor: [{ user: user('王') }] })
  const loaded = event({ members: people, _owner: [mine] })
  const roles = (of: DEvent) => [
    DEventUtils.isOwnerOf(of),
    DEventUtils.isExecutorOf(of, user('王')),
    DEventUtils.isMemberOf(of),
  ]
  expect([roles(row), roles(loaded)]).toEqual([
    [true, true, false],
    [false, true, false],
  ])
  expect(DEventUtils.getExecutorsShow(event({ _executor: [mine, { user: user('王') }] }))).toBe('周敏\u3000王')
})

test('invitations join the members, unless their people are there already', () => {
  const invitations = [invitation, { idCode: 'i@2', user: user('李') }, { idCode: 'i@3' }]
  expect(DEventUtils.concatMembers(people, invitations)?.map(({ user }) => user.name)).toEqual(['李', '王', '陈', '客'])
  expect(DEventUtils.concatMembers(people, null)).toBeUndefined()
})

test.each([
  ['ab中文', 4, 'ab中'],
  ['ab中文', 3, 'ab'],
  ['ab中文', 6, 'ab中文'],
  ['é!', 1, 'é'],
  // half a character could never be sent
  ['a😀b', 3, 'a'],
])('%s cut to %i', (text, limit, cut) => {
  expect(DEventUtils.subByteString(text, limit)).toBe(cut)
})

test('an event shows the states that have a style, in its own order', () => {
  const done = { title: '已完成' }
  const late = { title: '已超期' }
  contentSettings.merge({ 'style.state': { [EventClass.Finished]: done, [EventClass.Delayed]: late } })
  const classCodes = [EventClass.Event, EventClass.Delayed, EventClass.Finished]
  expect(DEventUtils.buildEventTags(event({ classCodes }))).toEqual([late, done])
  expect(DEventUtils.buildEventTags(event({}))).toEqual([])
})
