import { expect, test } from 'vitest'
import { accountIn, checkAccount } from './account'

test.each([
  ['', 0],
  ['13800000001', 1],
  ['19900000001', 1],
  ['12800000001', -1],
  ['1|800000001', -1],
  ['138000000011', -1],
  ['min.zhou@team.example.com', 2],
  ['min zhou@example.com', -1],
  ['min@example', -1],
  ['min@example.com;', -1],
])('checkAccount(%j) is %i', (account, kind) => expect(checkAccount(account)).toBe(kind))

test.each([
  ['138 0000 0001', '13800000001'],
  ['+86 138-0000-0001', '13800000001'],
  // from an iPhone's contacts
  ['\u202d138 0000 0001\u202c', '13800000001'],
  [' min-zhou@example.com\u200b', 'min-zhou@example.com'],
  ['1380000', '1380000'],
])('%j means %s', (typed, account) => expect(accountIn(typed)).toBe(account))
