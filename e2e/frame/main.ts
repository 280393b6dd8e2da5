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
    'test/pages/FrmOpener': () => import('./FrmOpener.vue'),
    'test/pages/FrmPopups': () => import('./FrmPopups.vue'),
    'test/dialogs/DlgNames': () => import('./DlgNames.vue'),
  },
)
Object.assign(globalThis, {
  navigateTo,
  openTestPage: (name = 'FrmOpener') => navigateTo(`/pages/apps/test/pages/${name}`),
})
