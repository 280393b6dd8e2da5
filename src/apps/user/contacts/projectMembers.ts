import type { DEvent, EventMember } from '@/model/events'
import { isRefusal } from '@/services/failure'
import { DEventUtils } from '@/event/utils'
import { loadEventMembers } from './actions'
import { memberUtils } from './memberUtils'

/** Asks for them when nobody has yet. An event that the user may not see has none for him. */
export async function membersOf(event: Partial<DEvent> & { idCode: string }): Promise<EventMember[]> {
  if (event.members) return event.members
  try {
    return (await loadEventMembers({ object: { ...event } })).members ?? []
  } catch (error) {
    if (isRefusal(error)) return []
    throw error
  }
}

const ifOneOfThem = (members: EventMember[]) => (DEventUtils.isMemberOf({ members }) ? members : [])

/** The people around a sub-event: those of its project and of the event right above it, where the user is one of them. */
export async function projectMembers({ root, parent }: Partial<DEvent>): Promise<EventMember[]> {
  const above = [root, parent?.idCode === root?.idCode ? undefined : parent]
  const found = new Map<string, EventMember>()
  for (const event of above) {
    if (!event?.idCode) continue
    const members = ifOneOfThem(await membersOf(event as { idCode: string }))
    for (const member of members) if (!found.has(member.user.idCode)) found.set(member.user.idCode, member)
  }
  return memberUtils.sortMembers([...found.values()])
}
