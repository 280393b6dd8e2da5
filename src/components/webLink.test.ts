import { expect, test } from 'vitest'
import { workOf } from '../../server/testWork'
import { isWebLink } from './webLink'

test('a web address is one with or without its scheme', async () => {
  const yes = ['https://vantrel.example/venues', 'vantrel.example/a?b=1', 'www.vantrel.example', 'a.bc/x_(y)', 'a.bc']
  const no = ['', 'vantrel', '/venues', 'javascript:alert(1)', 'a.b', '.com', 'https://', 'a.b c', 'a./b']
  expect([...yes, ...no].filter(isWebLink)).toEqual(yes)

  expect(await workOf(() => expect(isWebLink('a.'.repeat(50_000) + ' ')).toBe(false))).toBeLessThan(200)
})
