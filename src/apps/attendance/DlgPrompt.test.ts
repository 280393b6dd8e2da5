// @vitest-environment jsdom
import { createApp, h, nextTick } from 'vue'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createPage, providePage } from '@/kit/pages'
import DlgPrompt from './DlgPrompt.vue'

let closed = 0
beforeEach(() => {
  closed = 0
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
})

function open(options: object) {
  const close = async () => void closed++
  const entry = createPage({ route: '/prompt', options: { ...options }, close })
  const app = createApp({ setup: () => (providePage(entry), () => h(DlgPrompt)) })
  app.mount(document.body)
  onTestFinished(() => app.unmount())
}
const text = () => document.querySelector('section')!.textContent
async function pass(seconds: number) {
  vi.advanceTimersByTime(seconds * 1000)
  await nextTick()
}

test('a notice counts down and goes by itself, once', async () => {
  open({ body: { message: '已签到', duration: 10_000 } })
  expect(text()).toBe('已签到10')
  await pass(9)
  expect([text(), closed]).toEqual(['已签到1', 0])
  await pass(60)
  expect(closed).toBe(1)
})

test('a tap beside the notice closes it for good, one on it doesn’t', async () => {
  open({ body: { message: '已签到', duration: 10_000 } })
  await pass(3)
  document.querySelector('section')!.click()
  expect(closed).toBe(0)
  document.querySelector<HTMLElement>('.prompt')!.click()
  await pass(60)
  expect(closed).toBe(1)
})

test.each([
  [{}, '提示信息10'],
  [{ body: { message: '已签到' } }, '已签到'],
])('without a duration a notice waits for a tap', async (options, shown) => {
  open(options)
  await pass(60)
  expect([text(), closed]).toEqual([shown, 0])
})
