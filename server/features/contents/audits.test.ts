import { expect, test } from 'vitest'
import * as codes from '@/model/audits'
import { bff } from '@/model/codes'
import { EventClass } from '@/model/eventClasses'
import { newEvent } from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { removeEventMembers } from '@/model/members'
import { moveEvents } from '@/model/moving'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { setMember } from '../events/write'
import { startTeam, type Name } from '../../testTeam'

const team = startTeam()
const { call } = team
const told = (name: Name) =>
  team.server.db
    .all<{ title: string }>('SELECT title FROM notices WHERE user = ?', personId(name))
    .map(({ title }) => title)
const unread = (name: Name) =>
  team.server.db
    .all<{ title: string }>('SELECT title FROM notices WHERE user = ? AND NOT read', personId(name))
    .map(({ title }) => title)
const people = (...names: Name[]) => ({ members: names.map(name => ({ user: { idCode: personId(name) } })) })

const addAudit = bff<void, ContentLink>('kelbo.base.settings.bff.content.addAuditContent')

test('work is audited once everybody has submitted it, and again after it was sent back', async () => {
  const project = { idCode: demoId(EventClass.Event, '城南门店翻新') }
  const { idCode } = (await call('周敏', addAudit, { object: project })).content!
  const object = { idCode }
  const run = (name: Name, code: typeof codes.submitAudit) => call(name, code, { object, vars: {} })
  const see = (name: Name) => call(name, codes.getAudit, { object })

  await call('周敏', codes.addExecutors, { object, vars: people('赵一帆', '孙浩然', '赵一帆') })
  const both = call('周敏', codes.addAuditors, { object, vars: people('李晓明', '赵一帆') })
  await expect(both).rejects.toThrow('赵一帆已是执行人')
  await call('周敏', codes.addAuditors, { object, vars: people('李晓明') })
  expect((await see('周敏')).executors).toHaveLength(2)
  expect((await see('周敏')).auditors).toHaveLength(1)
  await expect(call('周敏', codes.addExecutors, { object, vars: people('何佳怡') })).rejects.toThrow('只能选择')
  await expect(call('孙浩然', codes.addExecutors, { object, vars: people('周敏') })).rejects.toThrow('没有权限')

  await run('赵一帆', codes.submitAudit)
  await expect(run('李晓明', codes.confirmAudit)).rejects.toThrow('没有权限')
  await expect(call('周敏', codes.delExecutors, { object, vars: people('赵一帆') })).rejects.toThrow('不能移除')
  expect(told('李晓明')).not.toContain('请审核：城南门店翻新')
  await run('孙浩然', codes.submitAudit)
  expect(told('李晓明')).toContain('请审核：城南门店翻新')
  expect(await see('李晓明')).toMatchObject({ canAudit: true, canExecute: false })
  const submitTime = codes.submittedAt((await see('李晓明')).executors)
  for (const name of ['赵一帆', '周敏'] as const)
    await expect(run(name, codes.confirmAudit)).rejects.toThrow('没有权限')
  expect(unread('李晓明')).toContain('请审核：城南门店翻新')
  await run('李晓明', codes.denyAudit)
  expect(unread('李晓明')).not.toContain('请审核：城南门店翻新')
  expect(told('赵一帆')).toContain('请修改后重新提交审核：城南门店翻新')
  expect(await see('赵一帆')).toMatchObject({ canAudit: false, canExecute: true })
  await run('赵一帆', codes.submitAudit)
  await run('孙浩然', codes.submitAudit)
  // a page that still stands open shows the work of before
  await expect(call('李晓明', codes.confirmAudit, { object, vars: { submitTime } })).rejects.toThrow('已重新提交')
  await run('李晓明', codes.confirmAudit)
  expect((await see('周敏')).auditors).toMatchObject([{ state: 1, user: { name: '李晓明' } }])
  expect(told('孙浩然')).toContain('审核已通过：城南门店翻新')

  // whoever only looks on can be asked as well
  const quick = { idCode: (await call('周敏', addAudit, { object: project })).content!.idCode }
  setMember(team.server, project.idCode, personId('何佳怡'), { observer: 1 })
  await call('周敏', codes.addExecutors, { object: quick, vars: people('何佳怡') })
  await call('何佳怡', codes.submitAudit, { object: quick, vars: {} })
  team.server.db.run('DELETE FROM eventMembers WHERE user = ?', personId('何佳怡'))

  // whoever is taken off the list isn't waited for any more
  const again = { idCode: (await call('周敏', addAudit, { object: project })).content!.idCode }
  await call('周敏', codes.addExecutors, { object: again, vars: people('赵一帆', '孙浩然') })
  await call('周敏', codes.addAuditors, { object: again, vars: people('李晓明') })
  await call('赵一帆', codes.submitAudit, { object: again, vars: {} })
  const before = told('李晓明').length
  await call('周敏', codes.delExecutors, { object: again, vars: people('孙浩然') })
  // also by two at a time
  await call('李晓明', codes.delExecutors, { object: again, vars: people('孙浩然') })
  expect(told('李晓明').slice(before)).toEqual(['请审核：城南门店翻新'])

  await call('周敏', codes.addAuditors, { object: again, vars: people('孙浩然') })
  await call('李晓明', codes.confirmAudit, { object: again, vars: {} })
  const passed = () => told('赵一帆').filter(title => title === '审核已通过：城南门店翻新').length
  const known = passed()
  await call('周敏', codes.delAuditors, { object: again, vars: people('孙浩然') })
  expect(passed()).toBe(known + 1)
})

test('work of somebody who joins late is audited too, and nobody waits for work that nobody submits', async () => {
  const project = { idCode: demoId(EventClass.Event, '城南门店翻新') }
  const object = { idCode: (await call('周敏', addAudit, { object: project })).content!.idCode }
  const run = (name: Name, code: typeof codes.submitAudit) => call(name, code, { object, vars: {} })
  const heard = (name: Name) => {
    const known = told(name).length
    return () => told(name).slice(known)
  }
  const states = async () => (await call('周敏', codes.getAudit, { object })).auditors!.map(({ state }) => state)

  const [auditor, late] = [heard('李晓明'), heard('孙浩然')]
  await call('周敏', codes.addAuditors, { object, vars: people('李晓明') })
  await run('李晓明', codes.confirmAudit)
  await call('周敏', codes.addExecutors, { object, vars: people('赵一帆') })
  expect(await states()).toEqual([1])
  await run('赵一帆', codes.submitAudit)
  expect(await states()).toEqual([0])
  await run('李晓明', codes.confirmAudit)

  await call('周敏', codes.addExecutors, { object, vars: people('孙浩然') })
  expect(late()).toEqual(['请完成后提交审核：城南门店翻新'])
  expect(await states()).toEqual([1])
  await run('孙浩然', codes.submitAudit)
  expect(await states()).toEqual([0])
  const second = heard('周敏')
  await call('李晓明', codes.addAuditors, { object, vars: people('周敏') })
  expect(second()).toEqual(['请审核：城南门店翻新'])
  expect(auditor()).toEqual(Array(3).fill('请审核：城南门店翻新'))
})

test('whoever manages an event hears once who can’t do his part since it was moved', async () => {
  const task = team.server.db.get<{ idCode: string; title: string }>(
    `SELECT idCode, title FROM events WHERE parent = ? AND finished = 0
     AND idCode NOT IN (SELECT event FROM eventMembers WHERE user = ?)`,
    demoId(EventClass.Event, '城南门店翻新'),
    personId('孙浩然'),
  )!
  const { idCode } = (await call('李晓明', addAudit, { object: task })).content!
  await call('李晓明', codes.addExecutors, { object: { idCode }, vars: people('孙浩然') })
  for (let n = 0; n < 2; n++) {
    const target = await call('李晓明', newEvent, { vars: {} })
    expect(await call('李晓明', moveEvents, { target, moveList: [task] })).toEqual({})
  }
  expect(told('李晓明').filter(title => title.includes('请更换'))).toEqual([
    `孙浩然看不到此事项，请更换执行人：${task.title}`,
  ])
})

test('work that is sent back after one of its people has left is told to whoever can ask another', async () => {
  const project = { idCode: demoId(EventClass.Event, '城南门店翻新') }
  const object = { idCode: (await call('李晓明', addAudit, { object: project })).content!.idCode }
  await call('李晓明', codes.addExecutors, { object, vars: people('孙浩然') })
  await call('李晓明', codes.addAuditors, { object, vars: people('周敏') })
  await call('孙浩然', codes.submitAudit, { object, vars: {} })
  await call('李晓明', removeEventMembers, { object: project, vars: people('孙浩然') as never })
  const asked = '孙浩然看不到此事项，请更换执行人：城南门店翻新'
  expect(told('李晓明')).not.toContain(asked)
  await call('周敏', codes.denyAudit, { object, vars: {} })
  expect(told('李晓明')).toContain(asked)
  await call('李晓明', codes.delExecutors, { object, vars: people('孙浩然') })
})
