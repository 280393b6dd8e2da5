import { expect, test } from 'vitest'
import { appCode } from './appCode'

const app = 'https://vantrel.example/app'
const own = 'http://192.168.1.5:8080/kelbo/h5/'

test.each([
  [`${app}?r=13800000002`, { kind: 'partner', value: '13800000002' }],
  [`${app}?s=x&r=13800000002`, { kind: 'partner', value: '13800000002' }],
  [`${app}?user=1`, { kind: 'partner', value: '1' }],
  [`${app}?e=x.Event@1_2`, { kind: 'event', value: 'x.Event@1_2' }],
  [`${app}?e=x.Event%401_2`, { kind: 'event', value: 'x.Event@1_2' }],
  [`${app}?e=100%`, { kind: 'event', value: '100%' }],
  [`${app}?s=x.Share@1_2`, { kind: 'share', value: 'x.Share@1_2' }],
  [`${app}?l=token&with=more`, { kind: 'login', value: 'token&with=more' }],
  [`${own}?s=x.Share@1_2`, { kind: 'share', value: 'x.Share@1_2' }],
  [app, undefined],
  ['shop.example/menu', { kind: 'link', value: 'https://shop.example/menu' }],
  ['HTTP://SHOP.EXAMPLE/MENU', { kind: 'link', value: 'http://shop.example/MENU' }],
  ['https://shop.example/茶_(热)\n', { kind: 'link', value: 'https://shop.example/%E8%8C%B6_(%E7%83%AD)' }],
  ['http://a.bc/?r=13800000002', { kind: 'link', value: 'http://a.bc/?r=13800000002' }],
  ['javascript:alert(1)', undefined],
  ['java.script:alert', undefined],
  ['a.b', undefined],
  ['周五开会', undefined],
  // an expression that goes back and forth would take seconds here
  [`${'a.'.repeat(200)}好`, undefined],
])('a code with %s is %j', (text, code) => expect(appCode(text, [own, app])).toEqual(code))
