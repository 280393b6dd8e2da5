import type { NoticePush } from '@/model/messages'
import { onPublished } from '../onPublished'

/** Runs when somebody has changed the workspace or group that the user looks at, or who belongs to it. */
export const whenChanged = (idCode: string, renew: () => unknown) =>
  onPublished('message.push', null, (_tag, { data }) => {
    const { changes, isOut } = (data ?? {}) as Partial<NoticePush>
    if (changes === idCode && !isOut) void renew()
  })
