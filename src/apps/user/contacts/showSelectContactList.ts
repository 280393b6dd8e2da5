import type { PageHandle } from '@/kit/pages/types'
import type { ObjectRecord } from '@/model/objects'
import { answerOf } from '@/services/dialogs'
import { choosePeople } from './dialogs'
import type { MemberSelectVars } from './protocol'

interface SelectParams {
  /** whom the people are chosen for: an event, a team, or nothing */
  object?: Partial<ObjectRecord> | null
  vars?: MemberSelectVars
  sender?: PageHandle | null
}

/**
 * Lets the user choose people from everybody he knows: lately picked ones, those of the event and its project, his teams
 * and his partners. Rejects without a reason when he leaves.
 */
export function showSelectContactList({ object, vars }: SelectParams, title: string) {
  const { picker: viewPath = 'user/dialogs/DlgSelectContactList', ...asked } = vars ?? {}
  return answerOf(choosePeople(viewPath, title), { object, vars: asked })
}
