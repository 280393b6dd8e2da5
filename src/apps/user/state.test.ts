// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { storage } from '@/kit/storage'
import { $utils } from '@/services'
import { fillSubject } from '@/services/session'
import { clearEverythingOfTheUser } from '@/services/signOut'
import { mutations, userState } from './state'

const member = (n: number) => ({ idCode: `member@${n}`, user: { idCode: `user@${n}` } })
const people = () => userState.recentContacts.map(({ user }) => Number(user.idCode.slice(5)))
function signIn(idCode: string) {
  clearEverythingOfTheUser()
  fillSubject({ idCode })
}

test('the last ten people are kept, each once and for one user', () => {
  signIn('u@1_1')
  for (let n = 1; n <= 11; n++) mutations.addRecentContact({ object: member(n) })
  mutations.addRecentContact({ object: { ...member(5), idCode: 'member@other' } })
  mutations.addRecentContact({ object: { idCode: 'member@nobody' } })
  mutations.delRecentContact({ object: member(9) })
  const kept = [5, 11, 10, 8, 7, 6, 4, 3, 2]
  expect(people()).toEqual(kept)

  signIn('u@2_2')
  mutations.loadRecentContacts()
  expect(people()).toEqual([])
  signIn('u@1_1')
  mutations.loadRecentContacts()
  expect(people()).toEqual(kept)

  storage.set($utils.getSettingKey_person($utils.DC.settingKeys.KEY_recent_contacts), '[broken')
  mutations.loadRecentContacts()
  expect(people()).toEqual(kept)
  expect($utils.qnLogs.getLogs().at(-1)).toContain('加载最近联系人出错')
})
