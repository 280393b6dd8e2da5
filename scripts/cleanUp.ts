// Loaded before each file of unit tests, since they share what they load: what one leaves behind would be the next one's.
import { readFileSync } from 'node:fs'
import { afterAll, expect, vi } from 'vitest'
import { storage } from '@/kit/storage'
import { clearSubject, DC } from '@/services/dc'
import { clearEverythingOfTheUser } from '@/services/signOut'

/** What a file puts in a module's place comes too late for those that are loaded, and stays in those that it loads. */
const changesModules = /\bvi\.(mock|doMock|resetModules)\(/.test(readFileSync(expect.getState().testPath!, 'utf8'))
if (changesModules) vi.resetModules()

afterAll(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
  clearEverythingOfTheUser()
  clearSubject()
  delete DC.getSubject().token
  storage.keys().forEach(storage.remove)
  globalThis.document?.body.replaceChildren()
  if (changesModules) vi.resetModules()
})
