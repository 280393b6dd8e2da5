import { dialog } from '@/services/dialogs'

/** The user's new avatar, which he has from then on. */
export const cutAvatar = dialog<object, { avatar?: string }>('user/pages/friend/DlgAvatar', {
  size: 'middle',
  title: '修改用户头像',
})
