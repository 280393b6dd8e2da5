// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { answerRequests } from '@/kit/testing'
import { endPartnership } from '@/model/partners'
import { $utils } from '@/services'
import { clearEverythingOfTheUser } from '@/services/signOut'
import { actAs } from '@/services/testing'
import { personId } from '../../../../server/demo/people'
import { startTeam } from '../../../../server/testTeam'
import { updateFriends } from './actions'
import { needPartners } from './partnerLetters'
import { recallPartners } from './partnersKept'

const server = startTeam()
const { QNUserCache } = $utils
const names = () => QNUserCache.friends.map(({ user }) => user.name).sort()
/** Once the device has them: they are written when nothing else is to be done. */
async function restart() {
  await new Promise(resolve => setTimeout(resolve, 20))
  // The time of 0 matters as much as the empty list: recallPartners returns at once while the
  // cache has an update time.
  QNUserCache.recallFriends({ friendList: [], _updateTime: 0 })
}

test('a later start knows the partners and asks only for what changed, until their user signs out', async () => {
  const { db } = server.server
  actAs(server, '周敏')
  await updateFriends()
  const all = names()
  expect(all.length).toBeGreaterThan(3)
  await restart()
  // This reads only what the device has kept and asks the server for nothing, so the names can't
  // come from there.
  await recallPartners()
  expect(names()).toEqual(all)

  await restart()
  // whoever didn't change doesn't come again
  db.run('UPDATE partners SET changedAt = 1')
  // A time of 1 lies far before the moment that updateFriends asks from, which is the last update
  // less a day.
  db.run('UPDATE users SET changedAt = 1')
  await server.call('李晓明', endPartnership, { object: { idCode: personId('周敏') } })
  db.run('UPDATE users SET name = ?, changedAt = ? WHERE idCode = ?', '阿桐', Date.now(), personId('王雨桐'))
  await updateFriends()
  // One partner has gone and one has a new name. The others weren't sent again, so they must stem
  // from the kept copy.
  const now = all.filter(name => name !== '李晓明').map(name => (name === '王雨桐' ? '阿桐' : name))
  expect(names()).toEqual(now.sort())

  // the phone's clock is three minutes fast
  QNUserCache.recallFriends({ friendList: QNUserCache.friends, _updateTime: Date.now() + 180_000 })
  // The cache's time is about 180,000 ms ahead of this change, but updateFriends goes back
  // 86,400,000 ms from it, so the change still falls into the time asked for.
  db.run('UPDATE users SET name = ?, changedAt = ? WHERE idCode = ?', '小桐', Date.now(), personId('王雨桐'))
  await updateFriends()
  expect(names()).toContain('小桐')

  clearEverythingOfTheUser()
  // The same user signs in again, so the key is the same as before; the empty list shows that the
  // kept partners went with the sign-out.
  actAs(server, '周敏')
  await recallPartners()
  expect(names()).toEqual([])
})

test('who signs in while the partners of another one are on their way gets his own', async () => {
  actAs(server, '周敏')
  await new Promise<void>(isAsked => {
    // This answer never comes, so the first request is still pending when its user signs out. The
    // outer promise waits until it has really been sent.
    answerRequests(() => new Promise<never>(() => isAsked()))
    void needPartners()
  })
  // Signing out also drops the shared promise in partnerLetters. Otherwise needPartners below
  // would return the pending one and wait for ever.
  clearEverythingOfTheUser()
  actAs(server, '何佳怡')
  await needPartners()
  // updateFriends only logs its failures, so that needPartners resolves proves nothing; the update
  // time does.
  expect(QNUserCache.friendUpdateTime).toBeGreaterThan(0)
})
