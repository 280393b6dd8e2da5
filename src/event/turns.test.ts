import { expect, test } from 'vitest'
import { inTurns } from './turns'

test('works wait for their turn, also behind one that failed or that nobody wants any more', async () => {
  const run = inTurns(2)
  const ends: (() => void)[] = []
  const began: number[] = []
  let isOpen = true
  const work = (name: number, isWanted = () => true) =>
    run(() => {
      began.push(name)
      return new Promise<number>((done, failed) => ends.push(() => (name === 1 ? failed(new Error()) : done(name))))
    }, isWanted)
  const works = [work(1).catch(() => 'failed'), work(2), work(3, () => isOpen), work(4)]
  await Promise.resolve()
  expect(began).toEqual([1, 2])
  isOpen = false
  ends[0]!()
  await expect.poll(() => began).toEqual([1, 2, 4])
  ends.forEach(end => end())
  expect(await Promise.all(works)).toEqual(['failed', 2, undefined, 4])
})
