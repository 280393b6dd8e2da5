import { effectScope } from 'vue'
import { expect, test } from 'vitest'
import { createPage } from '@/kit/pages'
import { stack } from '@/kit/pages/stack'
import { usePageMoves } from './usePageMoves'

const SLOW_MS = 300

test('the page below stays in sight until the next one lies over it, however long that takes to draw', async () => {
  const [below, next] = ['below', 'next'].map(route => createPage({ route, close: async () => {} }))
  const before = stack.pages
  const scope = effectScope()
  stack.pages = []
  const { isVisible, move } = scope.run(usePageMoves)!
  stack.pages = [below!]
  // while pages move, nothing takes a tap
  expect(move.value).toBe('')
  stack.pages = [below!, next!]
  expect(move.value).toBe('push')
  const start = performance.now()
  while (performance.now() < start + SLOW_MS);
  await new Promise(resolve => setTimeout(resolve))
  expect(isVisible(below!)).toBe(true)
  await expect.poll(() => isVisible(below!)).toBe(false)
  scope.stop()
  stack.pages = before
})
