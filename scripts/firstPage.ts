import { fileURLToPath } from 'node:url'
import type { Plugin, Rolldown } from 'vite'

const fileOf = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url))

/** What the first screens need, by the module that each file begins with. The login page comes with the app. */
const starts = {
  app: 'src/main.ts',
  voices: 'src/kit/voicesScreen.ts',
  // the sign-in's other pages need it too, and nothing else of the home page
  services: 'src/services/index.ts',
  home: 'src/apps/home/FrmHome.vue',
}

const contentCard = /\/src\/apps\/\w+\/(\w+\/)?(Crd|Ctl)\w*(Content|Vote|Workload)\.vue$/

/** What people open all day, by the modules that each file begins with. Editors, viewers and dialogs stay apart. */
const daily: [name: string, starts: string[]][] = [
  // asked for with each login, so it mustn't bring along what pages share
  ['signedIn', ['src/services/chat/messageService.ts', 'src/apps/user/actions.ts', 'src/apps/attendance/actions.ts']],
  ['shared', []],
  // the other tabs of the home page
  [
    'tabs',
    [
      'src/apps/home/ProjectList.vue',
      'src/apps/home/TodoList.vue',
      'src/apps/message/inbox/FrmMessageList.vue',
      'src/apps/user/profile/FrmMineC.vue',
    ],
  ],
  [
    'event',
    [
      'src/apps/durationevent/page/FrmEventDetail.vue',
      'src/apps/durationevent/actions.ts',
      'src/apps/durationevent/texts/CtlPopRichContent.vue',
      'src/apps/durationevent/tasks/CtlSubEventListContent.vue',
      'src/components/icons/table.ts',
    ],
  ],
  ['room', ['src/apps/message/room/FrmMessageRoom.vue', 'src/apps/message/room/CrdRoomTitle.vue']],
  ['contacts', ['src/apps/user/partners/FrmFriends.vue']],
  ['contents', []],
]

/**
 * The app, its voices and the home page in one file each. Left to itself, every small part that another page uses too
 * would be a file of its own, and asking for two dozen files takes a phone longer than reading them.
 */
export const startChunks: Rolldown.CodeSplittingGroup[] = Object.entries(starts).map(([name, start], index, all) => ({
  name,
  test: id => id === fileOf(start),
  // what two of them need stands in the first
  priority: all.length - index + daily.length,
}))

/** What five pages or more share is one file, and so are the cards of an event's contents. */
export const dailyChunks: Rolldown.CodeSplittingGroup[] = daily.map(([name, starts], index) => ({
  name,
  priority: daily.length - index,
  ...(name === 'shared'
    ? { minShareCount: 5 }
    : { test: id => starts.some(start => id === fileOf(start)) || (name === 'contents' && contentCard.test(id)) }),
}))

/**
 * Most of this code runs at once, or as soon as somebody opens an event. So told, the browser compiles it while it
 * arrives, beside the page's thread.
 */
const compiledEarly = new Set([...Object.keys(starts), 'shared', 'event', 'contents'])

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
        for (const file of Object.values(bundle))
          if (file.type === 'chunk' && compiledEarly.has(file.name))
            file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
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
