import { GroupSovf } from '../../../src/model/constants'
import { EventClass } from '../../../src/model/eventClasses'
import { getProjectEvents } from '../../../src/model/eventLists'
import { answer } from '../../answers'
import { clientAction, MenuGroup, menu } from '../../menus'
import { pageOf } from '../../paging'
import { eventFor, eventRow, moreOf, Role, roleIn } from './access'
import { eventReader } from './depths'
import type { EventRow } from './tables'

answer(getProjectEvents, call => {
  const { object, tags = [], createOrder, states = [], from, size } = call.vars
  const { row } = eventFor(call, object)
  const [most, start] = pageOf({ from, size })
  const end = start + most
  const wanted = new Set(tags)
  const hasTag = (event: EventRow) => moreOf(event).tags?.some(({ idCode }) => idCode && wanted.has(idCode))
  const order = createOrder === 1 ? 'ASC' : 'DESC'
  const found: EventRow[] = []
  for (const event of call.db.all<EventRow>(
    `SELECT * FROM events WHERE root = ? AND finished IN (SELECT value FROM json_each(?))
     ORDER BY createTime ${order}, idCode ${order}`,
    row.idCode,
    JSON.stringify(states),
  )) {
    if (found.length === end) break
    if ((!wanted.size || hasTag(event)) && roleIn(call, event) > Role.none) found.push(event)
  }
  return [...eventReader(call).cards(found.slice(start)).values()]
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
