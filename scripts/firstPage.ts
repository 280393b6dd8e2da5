import { fileURLToPath } from 'node:url'
import type { Plugin, Rolldown } from 'vite'

const home = 'src/pages/apps/home/pages/FrmHome.vue'
const fileOf = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url))

type Modules = Parameters<Rolldown.CodeSplittingNameFunction>[1]

/** A module with everything that it can't run without. */
function withImports(modules: Modules, id: string, found = new Set<string>()) {
  if (found.has(id)) return found
  found.add(id)
  // copied, since the next question reuses the list
  for (const imported of [...(modules.getModuleInfo(id)?.importedIds ?? [])]) withImports(modules, imported, found)
  return found
}

/**
 * The app, its voices and the home page in one file each. Left to itself, every small part that another page uses too
 * would be a file of its own, and asking for two dozen files takes a phone longer than reading them.
 */
export function startChunks(): Rolldown.CodeSplittingGroup[] {
  const starts = { app: 'src/main.ts', voices: 'src/kit/voicesScreen.ts', home }
  return Object.entries(starts).map(([name, start], index, all) => {
    let found: Set<string> | undefined
    return {
      debugName: name,
      // what two of them need stands in the first
      priority: all.length - index,
      name(id, modules) {
        found ??= withImports(modules, fileOf(start))
        return found.has(id) ? name : null
      },
    }
  })
}

/**
 * With a stored session the home page's files are asked for together with the app's own, instead of after the app has
 * run. That the app opens on a tab the shell notes in the storage: `opensOnTab`. The login page comes with the app.
 */
export function firstPage(): Plugin {
  let base = '/'

  function filesOf(bundle: Rolldown.OutputBundle, page: string) {
    const files = new Set<string>()
    function add(name: string) {
      const chunk = bundle[name]
      if (chunk?.type !== 'chunk' || chunk.isEntry || files.has(name)) return
      files.add(name)
      chunk.viteMetadata?.importedCss.forEach(css => files.add(css))
      chunk.imports.forEach(add)
    }
    for (const file of Object.values(bundle))
      if (file.type === 'chunk' && file.moduleIds.includes(fileOf(page))) add(file.fileName)
    return [...files].map(file => base + file)
  }

  return {
    name: 'first-page',
    apply: 'build',
    configResolved: config => void (base = config.base),
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle }) {
        if (!bundle) return
        const files = JSON.stringify(filesOf(bundle, home))
        const preload = `try{if(localStorage.opensOnTab==='true')for(const f of ${files}){const l=document.createElement('link');l.crossOrigin='';if(f.endsWith('.css')){l.rel='preload';l.as='style'}else l.rel='modulepreload';l.href=f;document.head.append(l)}}catch{}`
        // before the style sheet, which would hold the script back
        return html.replace('<title>', `<script>${preload}</script>\n    <title>`)
      },
    },
  }
}
