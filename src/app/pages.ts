import type { PageTable } from '@/kit/pages/types'

/**
 * Every page that exists, in the order of the folders. A row's name is the file's path below `src/pages/apps`; whoever
 * adds a page adds its row.
 */
export const pages: PageTable = {
  'auth/pages/FrmLogin': { isQuit: true, customBar: true },
  'auth/pages/FrmCheckCaptcha': {},

  'common/pages/FrmWebView': { customBar: true },
  'common/pages/FrmSelectIxdNode': {},

  'durationevent/pages/FrmEventDetail': { title: '内容', customBar: true, keyboardResizes: true },

  'durationevent/pages/FrmProjectList': { title: '项目中心', pullDownRefresh: true },
  'durationevent/pages/FrmDEventAuxList': { title: '待办', pullDownRefresh: true },

  'home/pages/FrmHome': { isQuit: true, isTabBar: true, customBar: true, pullDownRefresh: true },
  'home/pages/FrmHomeDefault': {
    title: '项目',
    pullDownRefresh: true,
    buttons: [{ icon: 'e668', functionCode: 'apps/durationevent/newProject', functionType: 1 }],
  },

  'message/pages/FrmMessageList': {
    title: '消息',
    isQuit: true,
    isTabBar: true,
    customBar: true,
    pullDownRefresh: true,
  },

  'user/pages/FrmSearch': { title: '搜索事项' },
  'user/pages/FrmMineC': { isQuit: true, isTabBar: true, customBar: true },
}
