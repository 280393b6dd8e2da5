/*
 * Plays the demo people through the server's partner calls: inviting by phone, accepting,
 * refusing, letting requests expire, adding notes, ending partnerships and closing an account. The
 * helpers below wrap one call each and reduce its reply to names or states. One server is started
 * for the whole file, so rows written by one test are still there in the next, and expected lists
 * also hold what the demo data brought along.
 */
import { expect, test } from 'vitest'
import { modifyUser, unregister } from '@/model/auth'
import { queryOperations } from '@/model/messageCards'
import { queryNotices } from '@/model/messages'
import * as codes from '@/model/partners'
import { applyShareCode, shareMyself } from '@/model/shares'
import { FORMER_PARTNER } from '@/model/teams'
import { personId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'
import { userByAccount } from '../../users'

const team = startTeam()
const { call } = team
/**
 * Ids come from the demo name, so 李晓明 is still addressed by it after he has been renamed to 李晓.
 */
const personOf = (name: string) => ({ idCode: personId(name) })

/**
 * Gives the current names, sorted because the server orders partners by id.
 */
const partnersOf = async (name: Name) =>
  (await call(name, codes.getPartners, { vars: personOf(name) })).map(({ user }) => user.name).sort()
const waitingFor = (name: Name) => call(name, codes.getReceivedRequests, { vars: personOf(name) })
const statesOf = async (name: Name) => (await call(name, codes.getSentRequests)).map(({ state }) => state)
const changesFor = (name: Name, updateTime: Date) => call(name, codes.getUpdatedPartners, { vars: { updateTime } })
const accept = (name: Name, request: object) => call(name, codes.acceptRequest, { vars: { request } })

test('only who was asked answers a request, and once', async () => {
  // Three numbers make only two requests, because the caller himself and people who are partners
  // already are passed over without an error.
  await call('赵一帆', codes.invitePhones, {
    vars: {
      phoneList: ['13800000007', '13800000005', '137-0000-0031'],
      personList: [{ phone: '137-0000-0031', name: '老唐' }],
    },
  })
  // The request to this number is still open, so no second row and no second notice may come of
  // it.
  await call('赵一帆', codes.invitePhones, { vars: { phoneList: ['13800000007'] } })
  // One empty number refuses the whole call before anything is written.
  await expect(call('赵一帆', codes.invitePhones, { vars: { phoneList: [''] } })).rejects.toThrow('手机号不能为空')
  expect(await statesOf('赵一帆')).toEqual([0, 0])
  // a number gets its person before anybody registers it
  expect(userByAccount(team.server, '13700000031')).toMatchObject({ name: '未注册', registered: 0 })
  expect((await call('赵一帆', codes.getSentRequests)).map(({ remarkName }) => remarkName)).toContain('老唐')

  const [request] = (await waitingFor('孙浩然')).filter(({ state }) => !state)
  expect(request).toMatchObject({ sender: { name: '赵一帆' }, state: 0 })
  const told = (await call('孙浩然', queryNotices, { vars: {} })).filter(({ message }) =>
    message.pushTitle?.includes('加您为伙伴'),
  )
  expect(told).toHaveLength(1)
  // The sender can't accept his own request: the lookup also asks for the caller as receiver, and
  // the refusal reads like that for an answered one.
  await expect(accept('赵一帆', request!)).rejects.toThrow('该请求已失效')
  const before = await call('孙浩然', codes.getWaitingCounts)
  await accept('孙浩然', request!)
  // the notice knows of it
  const { idCode = '' } = told[0]!.message.content.data!
  // The label is worked out from the request's state when the card is read, so a notice sent
  // earlier shows the answer too.
  expect((await call('孙浩然', queryOperations, { vars: { idCode } }))[0]!.disabledLabel).toBe('已同意')
  expect(await call('孙浩然', codes.getWaitingCounts)).toEqual({ ...before, verifyCount: before.verifyCount - 1 })
  await expect(accept('孙浩然', request!)).rejects.toThrow('该请求已失效')
  expect([await partnersOf('赵一帆'), await partnersOf('孙浩然')]).toEqual([['周敏', '孙浩然'], ['赵一帆']])
})

test('a refusal and an expired request read differently on both sides', async () => {
  await call('何佳怡', codes.invitePhones, { vars: { phoneList: ['13800000003', '13800000004'] } })
  const [toRefuse] = await waitingFor('陈思远')
  await call('陈思远', codes.refuseRequest, { vars: { request: toRefuse! } })
  expect((await waitingFor('陈思远'))[0]!.state).toBe(codes.ReceivedState.refused)

  // 31 days is just past the 30 that a request stays open; the next call that reads requests marks
  // it as expired.
  team.server.db.run(
    'UPDATE partnerRequests SET changedAt = changedAt - 31 * 86400000 WHERE receiver = ?',
    personId('王雨桐'),
  )
  expect(await waitingFor('王雨桐')).toEqual([])
  // Without a comparer, sort() compares as text, which puts -1 before -2. The open request comes
  // from the demo data.
  expect((await statesOf('何佳怡')).sort()).toEqual([-1, -2, 0])
})

test('each partner hears of what changed: a note of his own, a new name, the end', async () => {
  const start = new Date()
  const [relation] = await call('周敏', codes.getPartner, { vars: personOf('李晓明') })
  await call('周敏', codes.setPartnerRemark, { object: relation!, vars: { remark: '晓明（门店）' } })
  // The relation's id belongs to 周敏's own row, so nobody else can write a note through it.
  await expect(call('王雨桐', codes.setPartnerRemark, { object: relation!, vars: { remark: '' } })).rejects.toThrow(
    '你们还不是伙伴',
  )
  // The note changed only her row, so he hears nothing of it.
  expect(await changesFor('李晓明', start)).toEqual([])
  await call('李晓明', modifyUser, { vars: { name: '李晓' } })
  expect(await changesFor('周敏', start)).toMatchObject([{ user: { name: '李晓' }, remarkName: '晓明（门店）' }])

  // A fresh time keeps the earlier note and rename out of the next answer.
  const later = new Date()
  await call('李晓明', codes.endPartnership, { object: personOf('周敏') })
  const [ended] = await changesFor('周敏', later)
  // who is no partner any more shows nothing but his id
  expect(ended).toEqual({ idCode: relation!.idCode, classCodes: [FORMER_PARTNER], user: personOf('李晓明') })
  expect(await call('周敏', codes.getPartner, { vars: personOf('李晓明') })).toEqual([])
  await expect(call('周敏', codes.endPartnership, { object: personOf('李晓明') })).rejects.toThrow('你们还不是伙伴')

  // who ended it isn't found again by the code that he once gave away
  const codeOf = (name: Name) => call(name, shareMyself, {})
  const [his, hers] = [await codeOf('李晓明'), await codeOf('周敏')]
  const apply = (name: Name, share: { idCode: string }) => call(name, applyShareCode, { object: share } as never)
  expect(await partnersOf('周敏')).not.toContain('李晓')
  await apply('李晓明', hers)
  await call('李晓明', codes.endPartnership, { object: personOf('周敏') })
  expect((await apply('周敏', his)).message).toContain('你们已不是伙伴')
  expect(await partnersOf('周敏')).not.toContain('李晓')
  // but he is asked, and may have shown it to her for that
  expect(await waitingFor('李晓明')).toMatchObject([{ sender: personOf('周敏'), state: 0 }])
  // Only the side that was left is barred from a code; hers still works for him.
  await apply('李晓明', hers)
  expect(await partnersOf('周敏')).toContain('李晓')
})

test('a closed account is nobody’s partner', async () => {
  expect(await partnersOf('周敏')).toContain('林可欣')
  await call('林可欣', unregister)
  expect(await partnersOf('周敏')).not.toContain('林可欣')
})
