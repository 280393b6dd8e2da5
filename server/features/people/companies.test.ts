import { expect, test, vi } from 'vitest'
import { getCaptcha } from '@/model/auth'
import { bff } from '@/model/codes'
import * as codes from '@/model/companies'
import { newEvent, publishEvent } from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { queryOperations } from '@/model/messageCards'
import { finishNotice, queryNotices } from '@/model/messages'
import { unregisterTeam } from '@/model/teams'
import { personId, workspaceId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'
import { addUser } from '../../users'
import { join, membershipOf } from './teams'

const team = startTeam()
const { call } = team
const company = { idCode: workspaceId('山岚设计') }
const application = (name: string) => ({ vars: { company, name, department: '工程部', remark: '' } })
const addAudit = bff<void, ContentLink>('kelbo.base.settings.bff.content.addAuditContent')
const isMember = (user: string) => !!membershipOf(team.server, company.idCode, user)
const leave = (name: Name) =>
  team.server.db.run('UPDATE teamMembers SET left = 1 WHERE team = ? AND user = ?', company.idCode, personId(name))

/** The card that came with the latest notice. */
function cardFor(name: Name) {
  const { card } = team.server.db.get<{ card: string }>(
    "SELECT card FROM notices WHERE user = ? AND card <> '{}' ORDER BY createTime DESC",
    personId(name),
  )!
  return (JSON.parse(card) as { data: { idCode: string } }).data
}

test('a company is found by its name, and takes in whom its administrators accept', async () => {
  leave('赵一帆')
  expect(await call('赵一帆', codes.findCompanies, { vars: { companyName: '山岚' } })).toMatchObject([company])
  expect(await call('赵一帆', codes.findCompanies, { vars: { companyName: '%' } })).toEqual([])
  expect(await call('赵一帆', codes.applyToCompany, application('赵一帆'))).toContain('等待管理员审批')
  await expect(call('赵一帆', codes.applyDirectly, application('赵一帆'))).rejects.toThrow('您已申请')
  // whoever was asked has it before her until she answers
  const [notice] = await call('周敏', queryNotices, { vars: {} })
  await call('周敏', finishNotice, { object: notice! })
  expect((await call('周敏', queryNotices, { vars: {} }))[0]).toMatchObject({ idCode: notice!.idCode, read: true })
  await expect(call('赵一帆', codes.applyDirectly, application('赵一帆'))).rejects.toThrow('您已申请')

  const object = cardFor('周敏')
  expect((await call('周敏', queryOperations, { vars: object }))[0]!.operationList).toHaveLength(2)
  await expect(call('李晓明', codes.acceptApplication, { object })).rejects.toThrow('只有管理员')
  await call('周敏', codes.acceptApplication, { object })
  expect(isMember(personId('赵一帆'))).toBe(true)
  await expect(call('周敏', codes.denyApplication, { object })).rejects.toThrow('已处理')
})

test('a registration moves to a new number only with the code that went to the old one', async () => {
  leave('何佳怡')
  const { idCode: old } = addUser(team.server, { account: '13900001234', name: '何佳怡' })
  join(team.server, company.idCode, old)
  // something that the company alone could open waits for the old number
  const event = await call('周敏', newEvent, { vars: { _tenant: company } })
  await call('周敏', publishEvent, { object: event })
  const { idCode: audit } = (await call('周敏', addAudit, { object: event })).content!
  team.server.db.insert('auditPeople', { idCode: 'old', audit, user: old, audits: 1 })

  const found = (await call('何佳怡', codes.applyToCompany, application('何佳怡'))) as codes.EarlierRegistration
  expect(found.phone).toBe('*******1234')

  const send = vi.spyOn(team.server.codes, 'send')
  const ask = (name: Name) =>
    call(name, getCaptcha, { vars: { phone: found.idCode, imageCode: '', purpose: codes.REPLACE_MEMBER } })
  await expect(ask('孙浩然')).rejects.toThrow('已失效')
  await ask('何佳怡')
  expect(send.mock.calls).toMatchObject([[{ account: '13900001234' }]])

  const replace = (name: Name, captcha: string) =>
    call(name, codes.replaceRegistration, { vars: { fellowAux: found, captcha } })
  await expect(replace('孙浩然', '000000')).rejects.toThrow('已失效')
  await expect(replace('何佳怡', '000000')).rejects.toThrow('验证码错误')
  vi.spyOn(team.server.codes, 'use').mockReturnValue()
  expect(await replace('何佳怡', '123456')).toMatchObject({ replaced: true })
  expect([isMember(old), isMember(personId('何佳怡'))]).toEqual([false, true])
  const told = team.server.db.all<{ title: string }>('SELECT title FROM notices WHERE user = ?', personId('周敏'))
  expect(told.map(({ title }) => title)).toContainEqual(expect.stringContaining('何佳怡看不到此事项，请更换审核人'))
})

test('nobody applies to a company that has ended', async () => {
  await call('周敏', unregisterTeam, { object: company })
  expect(await call('赵一帆', codes.findCompanies, { vars: { companyName: '山岚' } })).toEqual([])
  await expect(call('赵一帆', codes.applyToCompany, application('赵一帆'))).rejects.toThrow('公司不存在')
})
