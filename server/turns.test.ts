import { expect, test } from 'vitest'
import { takingTurns } from './turns'

test('slow work takes turns in its order, also after a failure, and too many are told', async () => {
  const inTurn = takingTurns(2, 3)
  const begun: number[] = []
  const ends = new Map<number, () => void>()
  const works = [0, 1, 2, 3, 4].map(n =>
    inTurn(async () => {
      begun.push(n)
      await new Promise<void>(end => ends.set(n, end))
      if (n === 1) throw new Error('failed')
      return n
    }),
  )
  await expect(inTurn(() => Promise.resolve())).rejects.toThrow('繁忙')
  expect(begun).toEqual([0, 1])
  ends.get(1)!()
  await expect(works[1]).rejects.toThrow('failed')
  expect(begun).toEqual([0, 1, 2])
  for (const n of [0, 2, 3, 4]) {
    await expect.poll(() => ends.has(n)).toBe(true)
    ends.get(n)!()
    expect(await works[n]).toBe(n)
  }
})
