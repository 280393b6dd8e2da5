import { dialog } from '@/services/dialogs'

/** The name of a new workspace. */
export const nameTeam = dialog<object, { name: string }>('user/dialogs/DlgRegisterTeam', {
  size: 'middle',
  title: '创建',
})
