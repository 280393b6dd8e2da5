import { expect, test } from 'vitest'
import { addressIn } from './typedLink'

test.each([
  ['看这里：HTTPS://a.example/x，很有用', 'HTTPS://a.example/x'],
  ['http://a.example 说明', 'http://a.example'],
  // a name that only looks like a scheme
  ['www.httpbin.org', ''],
  ['a.example/http/a', ''],
])('the address in "%s"', (text, address) => expect(addressIn(text)).toBe(address))
