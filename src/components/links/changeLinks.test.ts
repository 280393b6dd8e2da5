import { expect, test, vi } from 'vitest'
import { $utils } from '@/services'
import { changeLinks } from './changeLinks'

const [mine, theirs] = [{ idCode: 'mine' }, { idCode: 'theirs' }]

test('a link joins those that colleagues have added since', async () => {
  vi.spyOn($utils.uiService, 'query').mockResolvedValue({ result: [{ links: [theirs] }] } as never)
  const saved = vi.spyOn($utils.uiService, 'executeBffAction').mockResolvedValue({} as never)
  const holder = { idCode: 'text', links: [] }
  await changeLinks(holder, links => [...links, mine], 'apps/durationevent/saveTitleLinks')
  const links = [theirs, mine]
  expect(saved.mock.calls[0]![1]).toEqual({ vars: { object: { idCode: 'text', links }, _base: { links: [theirs] } } })
  expect(holder.links).toEqual(links)
})
