import { expect, test } from 'vitest'
import { webAddress } from './webAddress'

test.each([
  ['https://a.example/x?a=1&b=2#c', 'https://a.example/x?a=1&b=2#c'],
  [' a.example/x ', 'https://a.example/x'],
  ['//a.example', 'https://a.example/'],
  ['localhost:8080/x', 'https://localhost:8080/x'],
  ['capacitor://localhost/static/a.html', 'capacitor://localhost/static/a.html'],
  ['capacitor://elsewhere/a.html', undefined],
  ['javascript:alert(1)', undefined],
  ['java\nscript:alert(1)', undefined],
  ['\u0001javascript:alert(1)', undefined],
  ['data:text/html,<script>alert(1)</script>', undefined],
  ['blob:https://a.example/1', undefined],
  ['file:///etc/passwd', undefined],
  ['', undefined],
])('the frame loads %j as %j', (link, address) => {
  expect(webAddress(link, 'capacitor://localhost/')).toBe(address)
})
