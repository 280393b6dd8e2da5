import type { PageTable } from '@/kit/pages/types'

/**
 * Every page that exists, in the order of the folders. A row's name is the file's path below `src/pages/apps`; whoever
 * adds a page adds its row.
 */
export const pages: PageTable = {
  'attendance/pages/FrmOffice': { title: '定点打卡', pullDownRefresh: true },
  'attendance/pages/FrmOuter': { title: '外勤打卡', pullDownRefresh: true, keyboardResizes: true },
  'attendance/pages/FrmToFix': { title: '补卡', pullDownRefresh: true },
  'attendance/dialogs/DlgPrompt': { customBar: true, transparent: true },

  'audit/dialogs/DlgApprovingList': { title: '申请', customBar: true },

  'auth/pages/FrmLogin': { isQuit: true, customBar: true, keyboardResizes: true },
  'auth/pages/FrmCheckCaptcha': {},
  'auth/pages/FrmOther': { keyboardResizes: true },
  'auth/pages/FrmRegister': { title: '注册' },
  'auth/pages/FrmModifyName': { title: '注册' },
  'auth/pages/FrmAuth': { title: '注册成功' },
  'auth/pages/FrmAgreement': { title: '用户协议' },
  'auth/pages/FrmDownload': { title: '下载' },
  'auth/pages/FrmForget': { title: '设置密码' },
  'auth/pages/FrmGetPassword': { title: '设置密码' },
  'auth/pages/FrmScanLogin': {},
  'auth/pages/FrmRootUrl': { title: '服务地址' },

  'calendar/pages/FrmWeekCalendar': { title: '日程', pullDownRefresh: true },
  'calendar/pages/FrmScheduleDetail': { title: '日程详情' },
  'calendar/pages/DlgNewSchedule': { title: '添加日程' },
  'calendar/pages/DlgDayCalendar': { title: '查看日程' },
  'calendar/pages/DlgCalendarList': { title: '近期日程' },

  'common/pages/FrmWebView': { customBar: true },
  'common/pages/FrmSelectIxdNode': {},
  'common/dialogs/DlgImageGrid': { title: '选择图片' },
  'common/dialogs/DlgSetIcon': { title: '设置图标' },
  'common/dialogs/DlgObjectLink_url': { title: '网页链接', keyboardResizes: true },

  'durationevent/dialogs/DlgContentEditor': { title: '评论', keyboardResizes: true },
  'durationevent/dialogs/DlgEventCardEditor': { title: '内容编辑', keyboardResizes: true },
  'durationevent/dialogs/DlgFeedback': { title: '反馈', keyboardResizes: true },
  'durationevent/dialogs/DlgEventTagGroup': { title: '标签组' },
  'durationevent/dialogs/DlgLogList': { title: '查看日志' },
  'durationevent/dialogs/DlgRecentAttachments': { title: '最近浏览' },
  'durationevent/dialogs/DlgSelectAttachments': { title: '选择附件' },
  'durationevent/dialogs/DlgManageMembers': { title: '成员管理', pullDownRefresh: true },
  'durationevent/dialogs/DlgSelectTemplate': { title: '选择模版', pullDownRefresh: true },
  'durationevent/dialogs/DlgShowTemplateInfo': { title: '说明' },
  'durationevent/dialogs/DlgTemplateInfoEdit': { title: '模版备注', keyboardResizes: true },
  'durationevent/dialogs/media/DlgVideo': { title: '视频播放', customBar: true },
  'durationevent/dialogs/media/DlgVoice': { title: '音频播放' },
  'durationevent/pages/FrmEventDetail': { title: '内容', customBar: true, keyboardResizes: true },
  'durationevent/pages/FrmSnapshotDetail': { title: '快照详情', customBar: true, keyboardResizes: true },

  'durationevent/pages/FrmGuideBookCenter': { title: '使用指南' },
  'durationevent/pages/FrmProjectList': { title: '项目中心', pullDownRefresh: true },
  'durationevent/pages/FrmDEventAuxList': { title: '待办', pullDownRefresh: true },

  'finance/dialogs/DlgBudget': { title: '预算' },
  'finance/dialogs/DlgFinanceDetail': { title: '明细' },
  'finance/dialogs/DlgFinanceDetailEdit': { title: '费用记录' },

  'home/pages/FrmHome': { isQuit: true, isTabBar: true, customBar: true, pullDownRefresh: true },
  'home/pages/FrmHomeDefault': {
    title: '项目',
    pullDownRefresh: true,
    buttons: [{ icon: 'e668', label: '新建项目', functionCode: 'apps/durationevent/newProject', functionType: 1 }],
  },

  'message/pages/FrmMessageList': {
    title: '消息',
    isQuit: true,
    isTabBar: true,
    customBar: true,
    pullDownRefresh: true,
  },

  'message/pages/FrmMessageRoom': { title: '消息', customBar: true, keyboardResizes: true },
  'message/pages/manage/FrmRoomManage': { title: '群管理' },
  'message/dialogs/DlgMessageNoticeList': { title: '通知' },
  'message/dialogs/DlgPreMessageList': { title: '引用消息列表' },

  'user/pages/FrmKnowledgeCenter': { title: '服务', pullDownRefresh: true },
  'user/dialogs/DlgKnowledgeTeamInfo': { title: '团队', customBar: true },
  'user/pages/FrmSearch': { title: '搜索事项' },
  'user/pages/FrmMineC': { isQuit: true, isTabBar: true, customBar: true },
  'user/pages/FrmProfile': { title: '我的信息' },
  'user/pages/FrmSetting': { title: '设置' },
  'user/pages/FrmAbout': { title: '关于' },
  'user/dialogs/DlgSelectContactList': { title: '选择联系人' },
  'user/dialogs/DlgSelectEventMember': { title: '选择项目成员' },
  'user/dialogs/DlgGeneralSelectMember': { title: '选择接收人' },
  'user/dialogs/DlgSelectFriendMember': { title: '选择伙伴' },
  'user/dialogs/DlgSelectTeamMember': { title: '选择团队成员' },
  'user/pages/friend/FrmContacts': { title: '通讯录', pullDownRefresh: true },
  'user/pages/friend/FrmFriends': {
    title: '通讯录',
    pullDownRefresh: true,
    buttons: [{ icon: 'ea06', label: '团队' }],
  },
  'user/pages/friend/FrmFriendInfo': { title: '伙伴信息' },
  'user/pages/friend/FrmAddFriend': { title: '添加伙伴', keyboardResizes: true },
  'user/pages/friend/FrmFriendsRequest': { title: '伙伴邀请' },
  'user/pages/friend/FrmFriendsVerify': { title: '伙伴验证' },
  'user/pages/friend/DlgAvatar': { title: '设置头像' },
  'user/pages/friend/DlgMyQRCode': { title: '我的邀请码' },
  'user/dialogs/DlgCacheManage': { title: '缓存管理' },
  'user/dialogs/DlgFaceImage': { title: '修改头像' },
  'user/dialogs/DlgAclManage': { title: '权限设置' },
  'user/dialogs/DlgManageTeamMember': { title: '管理空间', pullDownRefresh: true },
  'user/dialogs/DlgRegisterTeam': { title: '注册空间' },
  'user/dialogs/DlgUserInfo': { customBar: true },
  'user/dialogs/settings/DlgSystemSettings': { title: '设置' },
  'user/dialogs/settings/DlgShareSettings': { title: '分享码设置', keyboardResizes: true },
  'user/dialogs/settings/DlgUserSettings': { title: '设置', customBar: true },

  'vote/dialogs/DlgVoteSettings': { title: '投票设置' },
}
