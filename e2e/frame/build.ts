import { mkdtemp, rename } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'

/** Builds the app with the test pages, and tells where it lies. */
export async function buildWithTestPages() {
  const outDir = await mkdtemp(join(tmpdir(), 'vantrel-frame-'))
  const input = fileURLToPath(new URL('./index.html', import.meta.url))
  await build({
    // the page moves up below, which would break relative addresses
    base: '/kelbo/h5/',
    logLevel: 'error',
    build: { outDir, emptyOutDir: true, rolldownOptions: { input } },
  })
  await rename(join(outDir, 'e2e/frame/index.html'), join(outDir, 'index.html'))
  return outDir
}
