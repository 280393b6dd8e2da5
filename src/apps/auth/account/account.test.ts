import { expect, test } from 'vitest'
import { checkAccount } from './account'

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
