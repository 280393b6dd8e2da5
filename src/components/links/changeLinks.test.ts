import { expect, test, vi } from 'vitest'
import { $utils } from '@/services'
import { changeLinks, withChanges } from './changeLinks'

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

test('who names a link anew leaves its new address, and hears when it is gone', async () => {
  const known = { idCode: 'mine', src: 'https://a.example', title: '旧' }
  const moved = { ...known, src: 'https://b.example' }
  const stored = vi.spyOn($utils.uiService, 'query').mockResolvedValueOnce({ result: [{ links: [moved] }] } as never)
  vi.spyOn($utils.uiService, 'executeBffAction').mockResolvedValue({} as never)
  const holder: { idCode: string; links: object[] } = { idCode: 'text', links: [known] }
  const rename = () =>
    changeLinks(holder as never, withChanges(known, { ...known, title: '新' }), 'apps/durationevent/saveTitleLinks')
  await rename()
  expect(holder.links).toEqual([{ ...moved, title: '新' }])
  stored.mockResolvedValueOnce({ result: [{ links: [theirs] }] } as never)
  await expect(rename()).rejects.toThrow('此链接已被删除')
  expect(holder.links).toEqual([theirs])
})
