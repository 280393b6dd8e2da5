import type { PageHandle } from '@/kit/pages/types'
import type { ObjectRecord } from '@/model/objects'
import { askDialog } from '@/services/dialogs'
import type { MemberSelectResult, MemberSelectVars } from './protocol'

export interface SelectParams {
  /** whom the people are chosen for: an event, a team, or nothing */
  object?: Partial<ObjectRecord> | null
  vars?: MemberSelectVars
  sender?: PageHandle | null
}

/**
 * Lets the user choose people from everybody he knows: lately picked ones, those of the event and its project, his teams
 * and his partners. Rejects without a reason when he leaves.
 */
export const showSelectContactList = ({ object, vars, sender }: SelectParams, title: string) =>
  askDialog<MemberSelectResult>(
    { sender, object, vars: { ...vars }, view: { viewPath: 'user/dialogs/DlgSelectContactList', title } },
    { size: 'middle', title },
  )
