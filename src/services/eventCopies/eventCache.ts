import type { ContentLink, DEvent } from '@/model/events'
import { changeCopy, copyOf, hasManyLines, removeCopy, type Named } from './eventCopiesInUse'
import { askMembers, askSelf, loadEventAll, setFields, setMembers, type People } from './eventLoad'
import { copied, isSame, ownFields } from './eventMerge'
import { silently } from '../gateway'
import { upToDate } from '../upToDate'

const replaceLink = async (event: Named, link: ContentLink) =>
  changeCopy(event, copy => {
    const at = copy.links.findIndex(({ idCode }) => idCode === link.idCode)
    // to compare thousands of lines takes longer than to copy them, and they are only told of when something is new
    if (at < 0 || (!hasManyLines({ links: [link] }) && isSame(copy.links[at], link))) return false
    copy.links[at] = copied(link)
  })

/** Events as they were last loaded, so that a page shows them before the server answers. Nobody waits for its writes. */
export const QNCacheUtils = {
  loadEventAll,

  /** Its title, state and times, which may follow from what was done in it. */
  async loadEventSelf(event: DEvent, isWanted: () => boolean): Promise<void> {
    const again = () => isWanted() && QNCacheUtils.loadEventSelf(event, isWanted)
    const { idCode } = event
    const ask = () => silently(() => askSelf({ idCode }))
    const self = await upToDate(ask, { things: () => [idCode], isShown: isWanted, again })
    if (!isWanted()) return
    setFields(event, self)
    await QNCacheUtils.updateEventSelfCache(event)
  },

  async loadEventMembers(
    event: DEvent,
    options: { reload?: boolean; disableCache?: boolean; skipInvitation?: boolean } = {},
  ): Promise<void> {
    const copy = options.reload || options.disableCache ? undefined : await copyOf(event)
    const people: People = copy ? copied(copy) : await askMembers(event, options.skipInvitation)
    setMembers(event, people.members, people.invitations)
    // somebody else may have handed the event over
    if (!copy && people.creator?.idCode) event.creator = people.creator
    if (!copy && !options.disableCache) await QNCacheUtils.updateEventMembersCache(event)
  },
  updateEventMembers: (event: DEvent) => QNCacheUtils.loadEventMembers(event, { reload: true }),

  updateEventSelfCache: (event: DEvent) => changeCopy(event, copy => Object.assign(copy.self, ownFields(event))),
  updateEventMembersCache: (event: DEvent) =>
    changeCopy(event, copy => {
      if (event.members) copy.members = copied(event.members)
      if (event.invitations) copy.invitations = copied(event.invitations)
    }),
  updateContentLinkCache: replaceLink,
  updateSubEventLinkCache: replaceLink,

  removeEventCacheAll: removeCopy,
}
