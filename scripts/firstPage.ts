import { fileURLToPath } from 'node:url'
import type { Plugin, Rolldown } from 'vite'

const fileOf = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url))

/** What the first screens need, by the module that each file begins with. The login page comes with the app. */
const starts = {
  app: 'src/main.ts',
  voices: 'src/kit/voicesScreen.ts',
  home: 'src/apps/home/FrmHome.vue',
}

/**
 * The app, its voices and the home page in one file each. Left to itself, every small part that another page uses too
 * would be a file of its own, and asking for two dozen files takes a phone longer than reading them.
 */
export const startChunks: Rolldown.CodeSplittingGroup[] = Object.entries(starts).map(([name, start], index, all) => ({
  name,
  test: id => id === fileOf(start),
  // what two of them need stands in the first
  priority: all.length - index,
}))

const chunksIn = (bundle: Rolldown.OutputBundle) =>
  Object.values(bundle).filter(file => file.type === 'chunk' && file.name in starts) as Rolldown.OutputChunk[]

/**
 * With a stored session the home page's files are asked for together with the app's own, instead of after the app has
 * run. That the app opens on a tab the shell notes in the storage: `opensOnTab`.
 */
export function firstPage(): Plugin {
  let base = '/'
  return {
    name: 'first-page',
    apply: 'build',
    configResolved: config => void (base = config.base),
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        // Most of this code runs at once. So told, the browser compiles it while it arrives, beside the page's thread.
        for (const chunk of chunksIn(bundle)) chunk.code = `//# allFunctionsCalledOnLoad\n${chunk.code}`
      },
    },
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle, path }) {
        if (!bundle || path !== '/index.html') return
        const files = chunksIn(bundle).flatMap(chunk => [chunk.fileName, ...(chunk.viteMetadata?.importedCss ?? [])])
        const later = JSON.stringify(files.filter(file => !html.includes(file)).map(file => base + file))
        const preload = `try{if(localStorage.opensOnTab==='true')for(const f of ${later}){const l=document.createElement('link');l.crossOrigin='';if(f.endsWith('.css')){l.rel='preload';l.as='style'}else l.rel='modulepreload';l.href=f;document.head.append(l)}}catch{}`
        // before the style sheet, which would hold the script back
        return html.replace('<title>', `<script>${preload}</script>\n    <title>`)
      },
    },
  }
}
