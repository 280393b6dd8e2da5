import type { Plugin, Rolldown } from 'vite'

const login = 'src/pages/apps/auth/pages/FrmLogin.vue'
const home = 'src/pages/apps/home/pages/FrmHome.vue'

/**
 * The first page's files are asked for together with the app's own, instead of after the app has run. Which page that is
 * the shell notes in the storage: `opensOnTab`.
 */
export function firstPage(): Plugin {
  let base = '/'

  function filesOf(bundle: Rolldown.OutputBundle, page: string) {
    const files = new Set<string>()
    const entry = Object.values(bundle).find(file => file.type === 'chunk' && file.isEntry)
    function add(name: string) {
      const chunk = bundle[name]
      if (chunk?.type !== 'chunk' || chunk === entry || files.has(name)) return
      files.add(name)
      chunk.viteMetadata?.importedCss.forEach(css => files.add(css))
      chunk.imports.forEach(add)
    }
    const chunk = Object.values(bundle).find(file => file.type === 'chunk' && file.facadeModuleId?.endsWith(page))
    if (chunk) add(chunk.fileName)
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
        const files = JSON.stringify([filesOf(bundle, login), filesOf(bundle, home)])
        const preload = `try{for(const f of ${files}[+(localStorage.opensOnTab==='true')]){const l=document.createElement('link');l.crossOrigin='';if(f.endsWith('.css')){l.rel='preload';l.as='style'}else l.rel='modulepreload';l.href=f;document.head.append(l)}}catch{}`
        // before the style sheet, which would hold the script back
        return html.replace('<title>', `<script>${preload}</script>\n    <title>`)
      },
    },
  }
}
