// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { storage } from './storage'

test('what a full storage has no room for stays until the app is closed', () => {
  storage.set('token', 'old')
  // The spy sits on the prototype because `localStorage` inherits `setItem` from there.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  expect(storage.set('token', 'new')).toBe(false)
  // 'old' still lies in the full storage, so the key is in both places: `get` prefers the value in
  // memory, and `keys` names it once.
  expect([storage.get('token'), storage.keys()]).toEqual(['new', ['token']])
  full.mockRestore()
  // A successful write also drops the value in memory, which would otherwise hide 'newest'.
  expect(storage.set('token', 'newest')).toBe(true)
  expect(storage.get('token')).toBe('newest')
  storage.remove('token')
  expect([storage.get('token'), storage.keys()]).toEqual([null, []])
})
