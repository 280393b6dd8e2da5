import { expect, test } from 'vitest'
import { MemberClass } from '@/model/eventClasses'
import { TeamClass, type MemberRecord } from '@/model/teams'
import { actionsOn, labelOf } from './memberRules'

const row = (idCode: string, ...classCodes: string[]): MemberRecord => ({ classCodes, user: { idCode } })
const member = [MemberClass.Member, TeamClass.Member]
const creator = row('creator', ...member, TeamClass.Leader)
const leader = row('leader', ...member, TeamClass.Leader)
const other = row('other', ...member)
const invited = row('invited', TeamClass.Invitation)
const team = { idCode: 'team', name: '', creator: creator.user }

test.each([
  ['creator', true, ['', '取消管理员 移除', '设为管理员 移除', '移除']],
  ['leader', true, ['', '移除', '移除', '移除']],
  ['second leader', true, ['', '', '移除', '移除']],
  ['other', false, ['', '', '', '']],
  // he made the team, and gave up leading it
  ['creator', false, ['', '', '', '']],
])('what %s (leads: %s) may do with the creator, an administrator, a member, an invited one', (idCode, leads, all) => {
  const viewer = { idCode, isLeader: leads }
  expect([creator, leader, other, invited].map(row => actionsOn(team, row, viewer).join(' '))).toEqual(all)
})

test('what a row is called', () => {
  const labels = [creator, leader, other, invited].map(row => labelOf(team, row)?.text)
  expect(labels).toEqual(['创建人', '管理员', undefined, '邀请中'])
})
