// The app's own shell and page stack, with pages that exist only for the tests.
import { createApp } from 'vue'
import App from '@/App.vue'
import { homePage } from '@/services/config'
import { tabs } from '@/components/shell/tabs'
import { registerPages, startPages, switchTab, type PageRow } from '@/kit/pages'
import '@/theme/theme.css'

const add = (name: string, row: PageRow, load: () => Promise<unknown>) =>
  registerPages({ [name]: row }, { [name]: load })

for (const { route, text } of tabs)
  add(route.replace('/pages/apps/', ''), { title: text, isTabBar: true }, () => import('./FrmTab.vue'))

const step = { title: '一步', pullDownRefresh: true, keyboardResizes: true }
add('test/pages/FrmStep', step, () => import('./FrmStep.vue'))
add('test/pages/FrmCrash', { title: '会出错' }, () => import('./FrmCrash.vue'))

let reachable = false
add('test/pages/FrmUnreachable', { title: '取不到', customBar: true }, async () => {
  if (reachable) return import('./FrmStep.vue')
  reachable = true
  throw new Error('no connection')
})

startPages()
createApp(App).mount('#app')
void switchTab(homePage)
