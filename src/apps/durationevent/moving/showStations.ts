import { actionSheet } from '@/kit/voices'
import { ContentClass } from '@/model/eventClasses'
import { allLinks, type EventContext } from '@/event/eventContext'
import { parked, type StationKind } from './stations'

const kinds: { kind: StationKind; word: string; card: string }[] = [
  { kind: 'results', word: '图文', card: 'CrdResultRefeDlg' },
  { kind: 'lists', word: '清单', card: 'CrdSubItemListRefeDlg' },
  { kind: 'events', word: '事项', card: 'CrdEventRefeDlg' },
]

/** Offers what lies in the transfer station to an event, one kind after another. */
export async function showStations(event: EventContext) {
  const filled = kinds.map(each => ({ ...each, count: parked(each.kind).length })).filter(({ count }) => count)
  const items = filled.map(({ word, count }) => `📥\uFE0F\uFE0F ${word} (${count})`)
  const sheet = { title: '中转站', items: items.length ? items : ['暂无数据'], color: '#008AFF' }
  const chosen = filled[await actionSheet(sheet)]
  if (!chosen) return
  const confirm = () => {
    event.changed()
    const links = allLinks(event.devent)
    // events go into the last list of them, and others come into view by themselves
    const lists = links.filter(({ contentClassCode }) => contentClassCode === ContentClass.SubEventList)
    const known = links.filter(link => chosen.kind !== 'events' || link !== lists.at(-1)).map(({ idCode }) => idCode)
    event.refresh({ reload: true, known })
  }
  event.popup(
    { viewPath: `apps/durationevent/cards/${chosen.card}`, container: 'popupAuthContainer' },
    { object: event.devent, vars: {}, events: { confirm } },
  )
}
