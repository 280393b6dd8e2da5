import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { dailyChunks, firstPage, startChunks } from './scripts/firstPage.ts'
import { olderStyles } from './scripts/olderStyles.ts'

/** A slow computer is nothing to warn of. */
const quiet = { bundlerTimings: false }

export default defineConfig(({ command }) => ({
  // the built app runs in whatever folder it is put: of a site, of the packaged app
  base: command === 'build' ? './' : '/kelbo/h5/',
  // components are written with `setup` only, so Vue's older half needn't travel
  plugins: [vue({ features: { optionsAPI: false } }), firstPage()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  css: { postcss: { plugins: [olderStyles] } },
  build: {
    target: ['chrome92', 'safari16'],
    chunkSizeWarningLimit: 900,
    // the few browsers that don't preload modules ask for them a little later
    modulePreload: { polyfill: false },
    rolldownOptions: {
      // the app, and the map that it shows in a frame
      input: ['index.html', 'static/location/map.html'],
      // only the login page waits for these parts; all others come with theirs at once
      checks: { ineffectiveDynamicImport: false, ...quiet },
      output: { codeSplitting: { groups: [...startChunks, ...dailyChunks] } },
    },
  },
  worker: { format: 'es', rolldownOptions: { checks: quiet } },
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  test: {
    include: ['src/**/*.test.ts', 'server/**/*.test.ts', 'scripts/**/*.test.ts'],
    environment: 'node',
    execArgv: ['--import', new URL('./scripts/testMoment.mjs', import.meta.url).href],
    // only what never ends runs into these, however busy the machine is
    testTimeout: 300_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 15_000 } },
    // Vant's components import their styles, which Node alone can't read.
    server: { deps: { inline: ['vant'] } },
  },
}))
