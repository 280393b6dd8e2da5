import { expect, test, vi } from 'vitest'
import { late } from './late'

test('a part is loaded once, for all who wait for it, and again after a failure', async () => {
  const load = vi.fn(async () => 'editor').mockRejectedValueOnce(new Error('no line'))
  const needEditor = late(load)
  const both = [needEditor(), needEditor()]
  for (const one of both) await expect(one).rejects.toThrow('no line')
  expect(await Promise.all([needEditor(), needEditor()])).toEqual(['editor', 'editor'])
  expect(load).toHaveBeenCalledTimes(2)
})
