/*
 * Plays through what following a service account opens to somebody outside it, from the first
 * refusal to a flow its people answer, and then checks which templates each group holds. Both
 * tests use the one server started here, so the second runs with the follower and the flow task
 * the first has left.
 */
import { expect, test } from 'vitest'
import { applyTemplateInfo, getEventContentLinks, newFlowTask } from '@/model/eventCodes'
import { passStep, queryActiveStep } from '@/model/flows'
import { followTeam, listOwnProjects, queryTemplateGroups, searchTeamTemplates } from '@/model/knowledge'
import { personId } from '../../demo/people'
import { serviceTeam } from '../../demo/services'
import { startTeam, type Name } from '../../testTeam'

const team = startTeam()
const { call } = team
const page = { offset: 0, limit: 10, teamIdCode: serviceTeam }
const offered = (groupIdCode: string | null = null) =>
  call('孙浩然', searchTeamTemplates, { vars: { ...page, keyword: '', groupIdCode } })

test('followers use what a service account offers, and reach its people without being among them', async () => {
  const [rental] = await offered()
  const begin = async (name: Name) => {
    const { idCode } = await call(name, newFlowTask, { vars: { _tenant: { idCode: serviceTeam } } })
    await call(name, applyTemplateInfo, { vars: { object: { idCode }, templateInfo: rental! } })
    return idCode
  }
  // The same call succeeds further down, with nothing but the following in between.
  await expect(begin('孙浩然')).rejects.toThrow('没有加入该工作间')
  await call('孙浩然', followTeam, { object: { idCode: serviceTeam } })
  // The published version is an event of the service account, which a follower may read without
  // being a member.
  const { contentLinks } = await call('孙浩然', getEventContentLinks, { object: rental!.publishVersion! })
  expect(contentLinks.map(({ title }) => title)).toEqual(['使用时间', '取件前确认'])

  const idCode = await begin('孙浩然')
  const time = JSON.stringify({ startTime: '2030-03-08T02:00:00.000Z' })
  // The template has made this content in the new task, so it is found by the task and its title.
  team.server.db.run("UPDATE contentLinks SET data = ? WHERE event = ? AND title = '使用时间'", time, idCode)
  // The first step is the maker's own. Passing it brings the flow to an approver, who belongs to
  // the service account.
  const [first] = await call('孙浩然', queryActiveStep, { vars: { idCode } })
  await call('孙浩然', passStep, { object: first!.bill.stepList![0]!.actionLogs![0], vars: { remark: '' } })
  const [next] = await call('赵一帆', queryActiveStep, { vars: { idCode } })
  expect(next!.bill.stepList![0]!.actionLogs![0]!.owner.idCode).toBe(personId('赵一帆'))
  const mine = await call('孙浩然', listOwnProjects, { vars: page })
  // Exactly one project also means that the refused attempt left none behind.
  expect(mine.map(row => row.idCode)).toEqual([idCode])
})

test('templates are found by their group', async () => {
  const groups = await call('孙浩然', queryTemplateGroups, { vars: { idCode: serviceTeam } })
  // Promise.all keeps the order of the groups, so found[n] belongs to groups[n].
  const found = await Promise.all(groups.map(({ idCode }) => offered(idCode)))
  expect(groups.map(({ name }, n) => [name, ...found[n]!.map(({ title }) => title)])).toEqual([
    ['租借', '设备租借'],
    ['搭建', '展台搭建'],
  ])
})
