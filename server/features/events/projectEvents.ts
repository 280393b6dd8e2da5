import { GroupSovf } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import { getProjectEvents } from '@/model/eventLists'
import { answer } from '../../answers'
import { clientAction, MenuGroup, menu } from '../../menus'
import { eventFor, eventRow, moreOf } from './access'
import { eventReader } from './eventReader'
import { seenPage } from './seen'
import type { EventRow } from './tables'

answer(getProjectEvents, async call => {
  const { object, tags = [], createOrder, states = [] } = call.vars
  const { row } = eventFor(call, object)
  const wanted = new Set(tags)
  const hasTag = (event: EventRow) => moreOf(event).tags?.some(({ idCode }) => idCode && wanted.has(idCode))
  const order = createOrder === 1 ? 'ASC' : 'DESC'
  const events = call.db.all<EventRow>(
    `SELECT idCode FROM events WHERE root = ? AND finished IN (SELECT value FROM json_each(?))
     ORDER BY createTime ${order}, rowid ${order}`,
    row.idCode,
    JSON.stringify(states),
  )
  const page = await seenPage(call, events, event => !wanted.size || !!hasTag(event))
  return [...eventReader(call).cards(page).values()]
})

menu({ group: GroupSovf.menu, tag: EventClass.Event }, ({ server, object }) =>
  eventRow(server, object.idCode)?.purpose === EventClass.Project
    ? [
        clientAction('apps/common/gotoPage', '全部事项', 'ea02', 27, {
          defaultParameters: {
            view: {
              viewPath: 'durationevent/pages/FrmEventList',
              clientOptions: { customHeader: { viewPath: 'apps/durationevent/cards/CrdEventHeader_tag' } },
            },
          },
          clientOptions: { menuGroup: MenuGroup.look, noChange: true },
        }),
      ]
    : [],
)
