// The whole app, with a page and a dialog that exist only for the tests.
import '@/main'
import { navigateTo, registerPages } from '@/kit/pages'

registerPages(
  {
    'test/pages/FrmOpener': { title: '试用' },
    'test/pages/FrmPopups': { title: '弹出' },
    'test/dialogs/DlgNames': { title: '选择成员', buttons: [{ text: '取消' }, { text: '确定' }] },
  },
  {
    '/src/pages/apps/test/pages/FrmOpener.vue': () => import('./FrmOpener.vue'),
    '/src/pages/apps/test/pages/FrmPopups.vue': () => import('./FrmPopups.vue'),
    '/src/pages/apps/test/dialogs/DlgNames.vue': () => import('./DlgNames.vue'),
  },
)
Object.assign(globalThis, {
  navigateTo,
  openTestPage: (name = 'FrmOpener') => navigateTo(`/pages/apps/test/pages/${name}`),
})
