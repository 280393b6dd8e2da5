import { IconHome, IconHomeFilled, IconMessage, IconMessageFilled, IconUser, IconUserFilled } from '@tabler/icons-vue'

/** The tab bar; badges and dots name a tab by its index. */
export const tabs = [
  { route: '/pages/apps/home/pages/FrmHome', text: '首页', icon: IconHome, chosenIcon: IconHomeFilled },
  { route: '/pages/apps/message/pages/FrmMessageList', text: '消息', icon: IconMessage, chosenIcon: IconMessageFilled },
  { route: '/pages/apps/user/pages/FrmMineC', text: '我的', icon: IconUser, chosenIcon: IconUserFilled },
]
