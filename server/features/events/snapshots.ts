import { ContentClass, EventClass, Visibility } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import type { Call } from '../../answers'
import { eventRow, moreOf, Role } from './access'
import { ownFile } from './copying'
import { itemsOf } from './itemRecords'
import { linksOf } from './links'
import type { EventRow } from './tables'
import { addContent, addEvent } from './write'

/** When a task takes place and what it costs is agreed on with it. */
const TERMS: string[] = [ContentClass.Schedule, ContentClass.Fee]
function withTerms<Holder extends { event?: DEvent }>(caller: Pick<Call, 'server' | 'user'>, holder: Holder): Holder {
  const row = eventRow(caller.server, holder.event?.idCode)
  if (!row) return holder
  const contentLinks = linksOf(caller, row, Role.reader)
    .filter(({ contentClassCode = '', isPrivate }) => TERMS.includes(contentClassCode) && !isPrivate)
    .map(({ idCode, contentClassCode, title, content }) => ({
      idCode,
      contentClassCode,
      title,
      content: { idCode: content!.idCode, remark: content!.remark },
    }))
  return { ...holder, event: { ...holder.event!, contentLinks } }
}

/**
 * Keeps an event as it is now. Everybody who sees the event sees its snapshots, so private contents stay out, and so
 * does what is only referred to.
 */
export function takeSnapshot(caller: Pick<Call, 'server' | 'user'>, event: EventRow): EventRow {
  const { server, user } = caller
  const { text, attachments, links, tags, settings } = moreOf(event)
  const livesHere = (shown?: DEvent) => !shown || shown.parent?.idCode === event.idCode
  // where members may not enter the tasks, its readers find no more than their rows
  const kept = <Holder extends { event?: DEvent }>(holder: Holder): Holder =>
    holder.event && settings?.allowEnterChildren === false
      ? { ...holder, event: { ...holder.event, content: undefined, _thumbnails: [] } }
      : withTerms(caller, holder)
  return server.db.transaction(() => {
    const snapshot = addEvent(server, {
      purpose: EventClass.Snapshot,
      title: event.title,
      icon: event.icon,
      tenant: event.tenant,
      creator: user.idCode,
      startTime: event.startTime,
      endTime: event.endTime,
      finished: !!event.finished,
      more: { text, attachments: attachments?.map(ownFile), links, tags, source: event.idCode },
    })
    for (const { content, contentClassCode: kind = '', title, isPrivate } of linksOf(caller, event, Role.reader)) {
      if (isPrivate !== Visibility.Public || !livesHere(content?.event as DEvent | undefined)) continue
      const { items } = itemsOf(caller, content)
      const data = {
        ...kept(content as { event?: DEvent }),
        ...(items.length && { items: items.filter(item => livesHere(item.event)).map(kept) }),
      }
      addContent(server, { event: snapshot.idCode, kind, title, creator: user.idCode, data: { data }, frozen: true })
    }
    return snapshot
  })
}
