import { dispatch } from '@/apps/actions'
import type { DEvent } from '@/model/events'
import { DEventUtils } from '@/event/utils'
import { flat } from './contactGroups'
import { memberUtils } from './memberUtils'
import type { Asked } from './useOneSource'

/** The event's members and, unless only they are wanted, whoever is invited. */
export async function eventPeopleToSelect({ object, vars: { options = {} }, chosen }: Asked) {
  if (!object?.idCode) return []
  const asked = { object: { ...object } as DEvent, skipInvitation: options.onlyMember, notNotify: true }
  const { members = [], invitations = [] } = await dispatch('apps/durationevent/refreshMembers', asked)
  const people = options.onlyMember ? [...members] : DEventUtils.concatMembers(members, invitations)!
  DEventUtils.sortMembers(people, true)
  return flat(memberUtils.buildMemberList(people, chosen, options))
}
