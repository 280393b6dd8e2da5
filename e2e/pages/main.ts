// The app's own shell and page stack, with pages that exist only for the tests.
import { createApp } from 'vue'
import App from '@/App.vue'
import '@/theme/theme.css'
import { pages } from '@/app/pages'
import { views } from '@/app/views'
import { registerPages, startPages, switchTab } from '@/kit/pages'

let broken = true
const path = '/src/pages/apps/test/pages'

registerPages(pages, views)
registerPages(
  {
    'test/pages/FrmStep': { title: '一步', pullDownRefresh: true },
    'test/pages/FrmUnreachable': { title: '取不到', customBar: true },
    'test/pages/FrmCrash': { title: '会出错' },
  },
  {
    [`${path}/FrmStep.vue`]: () => import('./FrmStep.vue'),
    [`${path}/FrmCrash.vue`]: () => import('./FrmCrash.vue'),
    [`${path}/FrmUnreachable.vue`]: async () => {
      if (!broken) return import('./FrmStep.vue')
      broken = false
      throw new Error('no connection')
    },
  },
)
startPages()
createApp(App).mount('#app')
void switchTab('/pages/apps/home/pages/FrmHome').then(() => {
  // a door into the stack, since the home page links to none of the test pages
  const door = document.createElement('button')
  door.textContent = '进入'
  door.style.cssText = 'position:fixed;top:8px;left:8px;z-index:9'
  door.onclick = () => import('@/kit/pages').then(kit => kit.navigateTo('/pages/apps/test/pages/FrmStep?n=1'))
  document.querySelector('[data-page="FrmHome"]')!.append(door)
})
