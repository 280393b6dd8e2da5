import { EventClass } from '@/model/eventClasses'
import { richOf } from '@/model/richText'
import { addEvent } from '../features/events/write'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId, workspaceId } from './people'

const drafts: Record<string, string[]> = {
  展厅动线的三个想法: ['入口先看材料墙，再进主展区。', '洽谈区移到窗边，留两组插座。', '出口放新品预订台。'],
  下次例会要问的: ['供应商付款周期能不能从 45 天改到 30 天？'],
}

/** What 周敏 has noted down for herself. */
export function addDrafts(server: TeamServer) {
  Object.entries(drafts).forEach(([title, lines], n) =>
    addEvent(server, {
      idCode: demoId(EventClass.Event, title),
      purpose: EventClass.Draft,
      title,
      tenant: workspaceId('山岚设计'),
      creator: personId('周敏'),
      time: Date.now() - (n + 1) * 26 * 3_600_000,
      more: {
        text: richOf(...lines),
        states: [EventClass.InDraft],
        settings: { allowEnterChildren: true, allowJoinBySelf: false, allowComment: true },
      },
    }),
  )
}
