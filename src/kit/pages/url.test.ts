import { expect, test } from 'vitest'
import { resolveUrl } from './url'

const front = '/pages/apps/user/pages/friend/FrmFriends'

test.each([
  ['/pages/apps/auth/pages/FrmLogin', '/pages/apps/auth/pages/FrmLogin', {}],
  ['pages/apps/auth/pages/FrmLogin?state=new', '/pages/apps/auth/pages/FrmLogin', { state: 'new' }],
  ['./FrmAddFriend', '/pages/apps/user/pages/friend/FrmAddFriend', {}],
  ['FrmAddFriend?word=a+b%20%E5%91%A8', '/pages/apps/user/pages/friend/FrmAddFriend', { word: 'a+b 周' }],
  ['../FrmProfile', '/pages/apps/user/pages/FrmProfile', {}],
  [
    `./FrmFriendInfo?body=${encodeURIComponent('{"vars":{"rate":"100%?"}}')}`,
    '/pages/apps/user/pages/friend/FrmFriendInfo',
    { body: { vars: { rate: '100%?' } } },
  ],
])('%s', (url, route, options) => {
  expect(resolveUrl(url, front)).toEqual({ route, options })
})
