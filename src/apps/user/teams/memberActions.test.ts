// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import * as codes from '@/model/teams'
import type { MemberRecord, TeamRecord } from '@/model/teams'
import { memberUtils } from '../contacts/memberUtils'
import { actAs } from '@/services/testing'
import { personId, workspaceId } from '../../../../server/demo/people'
import { startTeam, type Name } from '../../../../server/testTeam'
import { showDelTeamMembers } from './dialogActions'
import { loadTeamMembers, updateTeamMembers } from './memberActions'
import { initTeams } from './actions'

const server = startTeam()
const idCode = workspaceId('人力资源')
const person = (name: Name) => ({ idCode: personId(name), name })
const invite = (...names: Name[]) =>
  server.call('林可欣', codes.inviteMembers, { object: { idCode }, vars: { personList: names.map(person) } })

/** What the user ticks in the dialog. */
let chosen: (row: MemberRecord) => boolean
vi.mock('../contacts/showSelectContactList', () => ({
  showSelectContactList: async ({ object }: { object: TeamRecord }) => ({ persons: object.members!.filter(chosen) }),
}))

test('members and invitations leave a team together', async () => {
  actAs(server, '林可欣')
  const team = (await initTeams()).find(known => known.idCode === idCode) as TeamRecord
  await loadTeamMembers({ object: team })
  const names = () => team.members!.map(memberUtils.getMemberName).sort()
  expect(names()).toEqual(['何佳怡', '周敏', '林可欣', '赵一帆'].sort())
  chosen = () => false
  await expect(showDelTeamMembers({ object: team })).rejects.toBeUndefined()
  chosen = ({ user }) => [personId('何佳怡'), personId('赵一帆')].includes(user.idCode)
  await showDelTeamMembers({ object: team })
  expect(names()).toEqual(['周敏', '林可欣'].sort())
})

test('the members that are known follow whoever joins, leaves, is invited or isn’t any more', async () => {
  actAs(server, '林可欣')
  // the demo team has an invitation of its own
  server.server.db.run('DELETE FROM teamInvitations')
  const team = (await initTeams()).find(known => known.idCode === idCode) as TeamRecord
  const names = () => team.members!.map(row => memberUtils.getMemberName(row) + (row._updated_by ? '' : '?')).sort()
  await invite('陈思远')
  await loadTeamMembers({ object: team })
  expect(names()).toEqual(['何佳怡', '周敏', '林可欣', '陈思远?'].sort())

  const [invitation] = await server.call('林可欣', codes.getTeamInvitations, { object: { idCode } })
  await server.call('陈思远', codes.acceptInvitation, { object: invitation })
  const left = team.members!.find(({ user }) => user.idCode === personId('周敏'))
  await server.call('周敏', codes.removeMembers, { object: { idCode }, vars: { teamMemberList: [left] } })
  await invite('赵一帆', '周敏')
  await updateTeamMembers({ object: team })
  expect(names()).toEqual(['何佳怡', '林可欣', '陈思远', '赵一帆?', '周敏?'].sort())

  const invitations = await server.call('林可欣', codes.getTeamInvitations, { object: { idCode } })
  await server.call('林可欣', codes.cancelInvitations, { object: { idCode }, vars: { invitations } })
  await updateTeamMembers({ object: team })
  expect(names()).toEqual(['何佳怡', '林可欣', '陈思远'].sort())
})
