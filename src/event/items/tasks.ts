import { toRaw } from 'vue'
import { ContentClass } from '@/model/eventClasses'
import type { ListItem } from '@/model/eventCodes'
import type { ContentLink, DEvent } from '@/model/events'
import { daysInWords, type ScheduleDays } from '@/model/scheduleDays'
import { byOwnClock, ownDaysOf, type Times } from '@/services/teamClock'
import { copied, ownFields } from '@/services/eventCopies/eventMerge'

export interface TagCount {
  title: string
  count: number
}

/** The tags of the tasks, in the order in which they are met. */
export function countTags(items: ListItem[]): TagCount[] {
  const counts = new Map<string, number>()
  for (const { event } of items) {
    // tags are only ever replaced, so it is enough to watch which ones a task has
    const tags = toRaw(event?.tags)
    if (!tags?.length) continue
    for (const title of new Set(tags.map(tag => tag.title))) counts.set(title, (counts.get(title) ?? 0) + 1)
  }
  return [...counts].map(([title, count]) => ({ title, count }))
}

/** Those with any of the tags, or all: without tags, and when none of them has one any more. */
export function withTags(items: ListItem[], tags: Set<string>) {
  const found = tags.size ? items.filter(({ event }) => event?.tags?.some(({ title }) => tags.has(title))) : []
  return found.length ? found : items
}

/** What a content says in a few words. The server tells times by the team's clock. */
export function remarkOf({ contentClassCode, content }: ContentLink) {
  if (contentClassCode === ContentClass.Schedule) return daysInWords(byOwnClock(content as ScheduleDays))
  if (contentClassCode === ContentClass.TimeSection) return daysInWords(ownDaysOf(content as Times))
  return content?.remark
}

/** Takes over what another view of the task knows by now. Of its contents a row shows the kinds only. */
export function updateTask(item: ListItem, { members, contentLinks, ...fresh }: Partial<DEvent>) {
  const own = ownFields(fresh)
  if (own.title !== undefined) item.title = own.title
  Object.assign(
    item.event!,
    own,
    members && { members: copied(members) },
    contentLinks && {
      contentLinks: contentLinks.map(({ idCode, contentClassCode }) => ({ idCode, contentClassCode })),
    },
  )
}

/** The kinds of content that a task holds, of those which its event shows at all, in that order. */
export function heldKinds(parent?: DEvent, task?: DEvent): string[] {
  const options = parent?._contentSettings?.option ?? parent?._settings?.['option.eventContent'] ?? []
  const held = new Set(task?.contentLinks?.map(({ contentClassCode }) => contentClassCode))
  return options.flatMap(({ clientOptions }) => {
    const classCode = clientOptions?.classCode as string | undefined
    return classCode && clientOptions?.visible && held.has(classCode) ? classCode : []
  })
}
