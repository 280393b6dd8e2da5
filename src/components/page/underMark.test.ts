import { expect, test, vi } from 'vitest'
import { toast } from '@/kit/voices'
import { Failure } from '@/services/failure'
import { underMark } from './underMark'

vi.mock('@/kit/voices', () => ({ showLoading: vi.fn(), hideLoading: vi.fn(), toast: vi.fn() }))

test('a failure is told, and never counts as done', async () => {
  expect(await underMark(() => Promise.resolve())).toBe(true)
  expect(await underMark(() => Promise.reject(new Failure('没有权限')))).toBe(false)
  // who gave up knows that he did
  expect(await underMark(() => Promise.reject())).toBe(false)
  expect(vi.mocked(toast).mock.calls).toEqual([['没有权限']])
})
