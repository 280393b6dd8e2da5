import type { PageAddress } from '@/apps/views'
import type { Topic } from '@/model/messages'
import type { UserRecord } from '@/model/objects'
import { dialog } from '@/services/dialogs'
import type { MemberSelectResult, MemberSelectVars } from './protocol'

interface Choosing {
  /** whose people are offered: an event, a team, a room */
  object?: { idCode?: string } | null
  vars?: MemberSelectVars
}
/** Each offers people from somewhere else, and all are asked and answer alike. */
export const choosePeople = (viewPath: PageAddress, title?: string) =>
  dialog<Choosing, MemberSelectResult>(viewPath, { size: 'middle', title })

export const choosePartners = choosePeople('user/dialogs/DlgSelectFriendMember', '选择通讯录')
export const chooseTeamMembers = choosePeople('user/dialogs/DlgSelectTeamMember', '选择团队成员')
export const chooseEventMembers = choosePeople('user/dialogs/DlgSelectEventMember', '选择事项成员')
export const chooseTopicMembers = choosePeople('user/dialogs/DlgSelectTopicMember', '选择群成员')
export const invitePeople = choosePeople('user/pages/friend/FrmAddFriend', '邀请新联系人')

export interface Receivers {
  persons: UserRecord[]
  isPrivate: boolean
}
/** Whom a message is for, among those who talk in its room. */
export const chooseListeners = dialog<{ object: Topic; vars: Receivers }, Receivers>(
  'user/dialogs/DlgGeneralSelectMember',
  { size: 'middle' },
)
