import { dispatch } from '@/apps/actions'
import { queryRows } from '@/components/lists/queryRows'
import { changedFields } from '@/model/based'
import { queryResult } from '@/model/eventCodes'
import type { ObjectLink } from '@/model/events'
import { linksIn } from '@/model/objectLinks'
import { $utils } from '@/services'
import { Failure } from '@/services/failure'
import { silently } from '@/services/gateway'

/** Who saves the links of an event's text, or of a result. */
export type LinksAction = `apps/durationevent/${'saveTitleLinks' | 'saveResultLinks'}`

/** Puts into a list what the user changed of a link. Colleagues may have changed the rest, or deleted it. */
export const withChanges = (before: ObjectLink, edited: ObjectLink) => (links: ObjectLink[]) => {
  if (!links.some(({ idCode }) => idCode === before.idCode)) throw new Failure('此链接已被删除')
  const changes = changedFields(edited, before)
  return links.map(link => (link.idCode === before.idCode ? { ...link, ...changes } : link))
}

interface Holder {
  idCode?: string
  links?: ObjectLink[]
}

/**
 * Changes the links of a holder, once the server has taken them. They are saved as a whole, so the change is made in what
 * the server holds by now: a colleague may have added some. Without an action the caller saves them.
 */
export async function changeLinks(
  holder: Holder,
  change: (links: ObjectLink[]) => ObjectLink[],
  saveAction?: LinksAction,
) {
  const { idCode = '' } = holder
  const known = linksIn(holder.links)
  if (!saveAction) return void (holder.links = change(known))
  const [stored] = await queryRows(queryResult, { idCode }).catch(() => [])
  const before = stored ? linksIn(stored.links) : known
  let links: ObjectLink[]
  try {
    links = change(before)
  } catch (error) {
    holder.links = before
    throw error
  }
  await dispatch(saveAction, { vars: { object: { idCode, links }, _base: { links: before } } })
  holder.links = links
}

/** A link has come or gone, on which may depend how its event stands. */
export const tellLinked = ({ idCode }: { idCode: string }) =>
  void silently(() => dispatch('apps/durationevent/updateEventState', { object: { idCode } })).catch(error =>
    $utils.qnLogs.log('更新事项状态出错', error),
  )
