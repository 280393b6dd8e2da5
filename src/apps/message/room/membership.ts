import { queryRows } from '@/components/lists/queryRows'
import { leaveWhenOut } from '@/components/page/leaveWhenOut'
import type { PageHandle } from '@/kit/pages'
import { queryMembership, type Topic } from '@/model/messages'

export const isMember = async ({ idCode }: Pick<Topic, 'idCode'>) =>
  (await queryRows(queryMembership, { idCode })).length > 0

/** Leads whoever is taken out of a room, or of the event to which it belongs, out of a page of that room. */
export const leaveWithRoom = (page: PageHandle, topic: Topic) =>
  leaveWhenOut(page, async left =>
    // an event's people may be out with those of an event above it
    topic.bizObject ? !(await isMember(topic).catch(() => true)) : left === topic.idCode,
  )
