import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

/** The roads: each file has its own browser and its own server, so they run side by side. */
export default defineConfig({
  root: fileURLToPath(new URL('..', import.meta.url)),
  resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
  test: {
    include: ['e2e/**/*.test.ts'],
    environment: 'node',
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // a tap is awaited as long; the default of one second is short for a busy machine
    expect: { poll: { timeout: 15_000 } },
    maxWorkers: '50%',
  },
})
