/*
 * Runs the voices against a fake screen that remembers only what was shown last. The tests cover
 * how toasts and marks replace each other, that questions wait in line, and that a failed import
 * of the screen is tried again.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { hideLoading, modal, showLoading, toast } from './voices'

// What stands on the screen; the real one is Vant's.
const screen = vi.hoisted(() => ({ now: '', answers: [] as (() => void)[] }))
// `vi.mock` is lifted above the imports, so its factory can rely only on what `vi.hoisted` made
// before it. A question stays open until the test calls the function it left in `answers`.
vi.mock('./voicesScreen', () => ({
  showToast: (text: string) => (screen.now = text),
  showMark: (text: string) => (screen.now = `(${text})`),
  hideMark: () => (screen.now = ''),
  modal: ({ content }: { content: string }) => {
    screen.now = content
    return new Promise(resolve => screen.answers.push(() => resolve({ confirm: true })))
  },
}))

beforeEach(() => void (screen.now = ''))

test.each([
  ['a mark is hidden, once or twice', () => (showLoading('a'), hideLoading(), hideLoading()), ''],
  ['a toast outlives the mark it took the place of', () => (showLoading('a'), toast('b'), hideLoading()), 'b'],
  ['a toast outlives the hiding of a mark that was never there', () => (toast('b'), hideLoading()), 'b'],
  ['the last one stays', () => (toast('b'), showLoading('a')), '(a)'],
])('%s', async (_rule, say, shown) => {
  say()
  // The calls of a row run in one go, and the screen may still be loading then; what stands there
  // is certain only once the import has settled.
  await vi.dynamicImportSettled()
  expect(screen.now).toBe(shown)
})

test('a second question waits for the answer to the first', async () => {
  const both = Promise.all([modal({ content: 'first' }), modal({ content: 'second' })])
  // A length of one shows that the second question hasn't reached the screen yet.
  await expect.poll(() => screen.answers).toHaveLength(1)
  expect(screen.now).toBe('first')
  screen.answers[0]!()
  await expect.poll(() => screen.now).toBe('second')
  screen.answers[1]!()
  expect(await both).toEqual([{ confirm: true }, { confirm: true }])
})

test('after a failed download the next toast is heard', async () => {
  // Forgets the voices imported at the top, so that the import below gets a fresh copy that hasn't
  // loaded its screen. `doMock` isn't lifted, so its factory can read `isThere`.
  vi.resetModules()
  let isThere = false
  vi.doMock('./voicesScreen', () => {
    if (!isThere) throw new Error('no network')
    return { showToast: (text: string) => (screen.now = text) }
  })
  const { toast } = await import('./voices')
  toast('a')
  // The first import must have failed before the flag turns; otherwise it might find the screen
  // there, and 'b' would prove no second attempt.
  await vi.dynamicImportSettled()
  isThere = true
  toast('b')
  await expect.poll(() => screen.now).toBe('b')
})
