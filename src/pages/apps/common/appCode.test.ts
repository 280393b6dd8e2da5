/*
 * Runs appCode over a table in which each row pairs a scanned text with the expected result,
 * undefined where neither a key nor a web address is found.
 */
import { expect, test } from 'vitest'
import { appCode } from './appCode'

const app = 'https://vantrel.example/app'

// 'a.b' fails because its length of 3 is below the dot's index plus 3, which is 4; 'a.bc' just
// passes.
test.each([
  [`${app}?e=x.Event@1_2`, { kind: 'event', value: 'x.Event@1_2' }],
  [`${app}?l=token&with=more`, { kind: 'login', value: 'token&with=more' }],
  [app, undefined],
  ['shop.example/menu', { kind: 'link', value: 'shop.example/menu' }],
  ['http://a.bc', { kind: 'link', value: 'http://a.bc' }],
  ['javascript:alert(1)', undefined],
  ['a.b', undefined],
  ['周五开会', undefined],
  // an expression that goes back and forth would take seconds here
  [`${'a.'.repeat(200)}好`, undefined],
])('a code with %s is %j', (text, code) => expect(appCode(text, app)).toEqual(code))
