// @vitest-environment jsdom
import { nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPage } from '@/kit/pages'

const app = vi.hoisted(() => ({ show: () => {}, hide: () => {}, restart: vi.fn() }))
vi.mock('@/kit/restart', () => ({ restart: app.restart }))
vi.mock('@/kit/lifecycle', () => ({
  onAppShow: (fn: () => void) => (app.show = fn),
  onAppHide: (fn: () => void) => (app.hide = fn),
}))

const pageOf = (route: string) => createPage({ route, close: async () => {} })

beforeEach(async () => {
  vi.useFakeTimers()
  vi.resetModules()
  app.restart.mockClear()
  const { followLifecycle } = await import('./startupResume')
  followLifecycle()
})
afterEach(() => void vi.useRealTimers())

async function stayAway(minutes: number, seconds: number) {
  app.hide()
  vi.setSystemTime(Date.now() + (minutes * 60 + seconds) * 1000)
  app.show()
  await nextTick()
}

test.each([
  [60, 59, 0],
  [61, 0, 1],
])('after %i min %i s in the background the app restarts %i times', async (minutes, seconds, times) => {
  await stayAway(minutes, seconds)
  expect(app.restart).toHaveBeenCalledTimes(times)
})

test('the restart waits while a page holds something unsaved', async () => {
  const { holdUnsaved } = await import('@/kit/unsaved')
  const text = ref('写到一半')
  holdUnsaved(() => text.value !== '')
  await stayAway(90, 0)
  expect(app.restart).not.toHaveBeenCalled()
  const leaving = new Event('beforeunload', { cancelable: true })
  dispatchEvent(leaving)
  expect(leaving.defaultPrevented).toBe(true)
  text.value = ''
  await nextTick()
  expect(app.restart).toHaveBeenCalledOnce()
})

test('the restart waits until the open dialog or popup is closed', async () => {
  const { stack } = await import('@/kit/pages/stack')
  const { cover } = await import('@/kit/covers')
  const home = pageOf('/pages/apps/home/pages/FrmHome')
  stack.pages = [home, pageOf('/pages/apps/user/dialogs/DlgRegisterTeam')]
  const closePopup = cover()
  await stayAway(90, 0)
  stack.pages = [home]
  await nextTick()
  expect(app.restart).not.toHaveBeenCalled()
  closePopup()
  await nextTick()
  expect(app.restart).toHaveBeenCalledOnce()
})
