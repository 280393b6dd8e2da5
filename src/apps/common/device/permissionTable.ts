import type { Guarded } from '@/kit/permissions'

export interface PermissionRow {
  /** one card tells the purpose of a whole group */
  group: string
  title: string
  content: string
  /** what the system asks the user about; its own pickers and albums need no asking */
  guarded?: Guarded
  /** what the same is called on the other system, where some need no asking */
  iosAuthKey: string
  iosAuthName: string
}

const storage = {
  group: 'storage',
  title: '****对存储空间/相册权限申请说明',
  content:
    '便于您使用该功能上传您的照片/图片/视频/文件及用于更换头像、下载、问题反馈等场景中读取和写入相册和文件内容。',
  iosAuthKey: 'album',
}
const calendar: Omit<PermissionRow, 'group'> = {
  title: '****对日历权限申请说明',
  content: '便于您使用该功能同步日程/提醒到系统日历。',
  guarded: 'calendar',
  iosAuthKey: 'calendar',
  iosAuthName: '日历',
}
const location: PermissionRow = {
  group: 'location',
  title: '****对地理位置权限申请说明',
  content: '应用程序可以提供基于位置的服务、考勤打卡等功能。',
  guarded: 'geolocation',
  iosAuthKey: 'location',
  iosAuthName: '位置',
}

/** Why the app needs what it asks for, by the last part of the permission's name. */
export const permissionTable: Record<string, PermissionRow> = {
  READ_EXTERNAL_STORAGE: { ...storage, iosAuthName: '相册' },
  WRITE_EXTERNAL_STORAGE: { ...storage, iosAuthName: '照片' },
  CAMERA: {
    group: 'camera',
    title: '****对摄像头权限申请说明',
    content: '便于您使用该功能拍摄照片/视频并上传，以及用于扫描二维码等场景。',
    guarded: 'camera',
    iosAuthKey: 'camera',
    iosAuthName: '相机',
  },
  RECORD_AUDIO: {
    group: 'audio',
    title: '****对麦克风权限申请说明',
    content: '便于您使用该功能录制音频并上传。',
    guarded: 'microphone',
    iosAuthKey: 'record',
    iosAuthName: '麦克风',
  },
  READ_CONTACTS: {
    group: 'contacts',
    title: '****对通讯录权限申请说明',
    content: '便于您使用该功能快速邀请伙伴。',
    guarded: 'contacts',
    iosAuthKey: 'contact',
    iosAuthName: '通讯录',
  },
  READ_CALENDAR: { group: 'calendar', ...calendar },
  WRITE_CALENDAR: { group: 'calendar', ...calendar },
  SET_ALARM: { group: 'alerm', ...calendar, title: '****对闹铃权限申请说明' },
  ACCESS_FINE_LOCATION: location,
  ACCESS_COARSE_LOCATION: location,
  CALL_PHONE: {
    group: 'phone',
    title: '****拨打/管理电话权限申请说明',
    content: '便于您使用该功能联系买家、骑手或者客服、业务经理与联系等场景下使用',
    iosAuthKey: '',
    iosAuthName: '',
  },
}

/** "android.permission.CAMERA" is called "CAMERA" here. */
export const rowOf = (permission: string): PermissionRow | undefined =>
  permissionTable[permission.slice(permission.lastIndexOf('.') + 1)]
