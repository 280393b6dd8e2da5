import { expect, test } from 'vitest'
import { reportCodes } from '../../../src/model/aiDrafts'
import { unregister } from '../../../src/model/auth'
import { EventClass } from '../../../src/model/eventClasses'
import { queryTopic, TopicClass } from '../../../src/model/messages'
import { isClass } from '../../../src/model/objects'
import { setSchedule } from '../../../src/model/schedules'
import { getMyTeams, getTeamMembers, setTeamName, TeamClass } from '../../../src/model/teams'
import { DAY } from '../../days'
import { demoId } from '../../demo/ids'
import { personId, workspaceId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'
import { addUser, userByAccount, userOf } from '../../users'
import { writeDueReports } from '../ai/reports'
import { sendDueReminders } from '../chat/reminders'

const team = startTeam()
const phone = '13800000003'

test('a closed account leaves its teams and its device, and its number begins anew', async () => {
  const tenant = { idCode: workspaceId('采购与供应') }
  const rows = () => team.call('周敏', getTeamMembers, { object: tenant, tenant })
  const members = async () => (await rows()).map(({ user }) => user.name)
  expect(await members()).toContain('陈思远')
  const room = { vars: { idCode: demoId(TopicClass.Topic, '采购与供应') } }
  const { db } = team.server
  const object = { idCode: demoId(EventClass.Event, '2027 年度预算') }
  const { idCode, cronOptions } = await team.call('陈思远', reportCodes.genContext, { object, vars: {} })
  await team.call('陈思远', reportCodes.saveContext, { vars: { idCode, timing: true, cron: cronOptions![0]!.cron } })
  const startTime = new Date(Date.now() + DAY / 2).toISOString()
  await team.call('陈思远', setSchedule, { object, vars: { title: '核对', startTime, remind: true } })
  await team.call('陈思远', unregister)
  expect(await members()).not.toContain('陈思远')
  // he had made the workspace and led it alone
  const [heir] = (await rows()).filter(row => isClass(row, TeamClass.Leader))
  expect(heir).toMatchObject({ isCreator: true })
  await team.call(heir!.user.name as Name, setTeamName, { object: tenant, vars: { name: '采购' } })
  await expect(team.call('陈思远', getMyTeams)).rejects.toThrow('登录已失效')

  const owners = db.all<{ registered: number }>(
    'SELECT registered FROM eventMembers JOIN users ON users.idCode = user WHERE event = ? AND owner = 1',
    demoId(EventClass.Event, '年度供应商评审'),
  )
  expect(owners).toEqual([{ registered: 1 }])

  writeDueReports(team.server, Date.now() + DAY)
  sendDueReminders(team.server, Date.now() + DAY / 2)
  expect(db.all('SELECT title FROM notices WHERE user = ?', personId('陈思远'))).toEqual([])

  const [group] = await team.call('周敏', queryTopic, room)
  expect(group!.members!.map(({ user }) => user.name)).not.toContain('陈思远')
  expect(group!.members!.filter(member => isClass(member, TopicClass.Owner))).toHaveLength(1)

  expect(userOf(team.server, personId('陈思远'))).toMatchObject({ name: '陈思远', phone: '' })
  expect(userByAccount(team.server, phone)).toBeUndefined()
  expect(addUser(team.server, { account: phone, name: '新主人' }).idCode).not.toBe(personId('陈思远'))
})

test('a mailbox is one account however it is written, and of two old ones the exact one is meant', () => {
  const { server } = team
  const li = addUser(server, { account: 'Li@Vantrel.test', name: '李' })
  expect(li.email).toBe('li@vantrel.test')
  expect(userByAccount(server, 'LI@vantrel.TEST')?.idCode).toBe(li.idCode)
  server.db.run("INSERT INTO users (idCode, email, name, imId) VALUES ('old', 'LI@vantrel.test', '旧', 'old')")
  expect(['LI@vantrel.test', 'li@vantrel.test', 'Li@Vantrel.test'].map(typed => userByAccount(server, typed)?.name)) //
    .toEqual(['旧', '李', '李'])
})
