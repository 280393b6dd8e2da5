import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

/** The roads: each file has its own server and phones, so they run side by side. */
export default defineConfig({
  root: fileURLToPath(new URL('..', import.meta.url)),
  resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
  test: {
    include: ['e2e/**/*.test.ts'],
    environment: 'node',
    execArgv: ['--import', new URL('../scripts/testMoment.mjs', import.meta.url).href],
    // the server's code and a browser are ready once, for one file after another
    isolate: false,
    setupFiles: ['e2e/hooks.ts'],
    // each wait on the way has its own limit, so how long a whole road takes says only how busy the machine is
    testTimeout: 300_000,
    hookTimeout: 120_000,
    // as long as a tap is awaited
    expect: { poll: { timeout: 30_000, interval: 100 } },
    // once in thousands of roads a headless browser stops drawing a page for good, which says nothing about the app
    retry: { count: 1, condition: /browser has stopped drawing/ },
    maxWorkers: '75%',
  },
})
