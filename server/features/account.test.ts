import { expect, test } from 'vitest'
import { unregister } from '../../src/model/auth'
import { queryTopic, TopicClass } from '../../src/model/messages'
import { isClass } from '../../src/model/objects'
import { getMyTeams, getTeamMembers } from '../../src/model/teams'
import { demoId } from '../demo/ids'
import { personId, workspaceId } from '../demo/people'
import { startTeam } from '../testTeam'
import { addUser, userByAccount, userOf } from '../users'

const team = startTeam()
const phone = '13800000003'

test('a closed account leaves its teams and its device, and its number begins anew', async () => {
  const tenant = { idCode: workspaceId('采购与供应') }
  const members = async () =>
    (await team.call('周敏', getTeamMembers, { object: tenant, tenant })).map(({ user }) => user.name)
  expect(await members()).toContain('陈思远')
  const room = { vars: { idCode: demoId(TopicClass.Topic, '采购与供应') } }
  await team.call('陈思远', unregister)
  expect(await members()).not.toContain('陈思远')
  await expect(team.call('陈思远', getMyTeams)).rejects.toThrow('登录已失效')

  const [group] = await team.call('周敏', queryTopic, room)
  expect(group!.members!.map(({ user }) => user.name)).not.toContain('陈思远')
  expect(group!.members!.filter(member => isClass(member, TopicClass.Owner))).toHaveLength(1)

  expect(userOf(team.server, personId('陈思远'))).toMatchObject({ name: '陈思远', phone: '', email: '' })
  expect(userByAccount(team.server, phone)).toBeUndefined()
  expect(addUser(team.server, { account: phone, name: '新主人' }).idCode).not.toBe(personId('陈思远'))
})
