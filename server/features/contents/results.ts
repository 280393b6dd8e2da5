import { GroupSovf } from '../../../src/model/constants'
import { ContentClass, EventClass } from '../../../src/model/eventClasses'
import { queryResults } from '../../../src/model/eventCodes'
import type { ContentLink, TitleContent } from '../../../src/model/events'
import { answer } from '../../answers'
import { eventAction, menu, MenuGroup } from '../../menus'
import { eventFor, eventRow, Role, roleIn } from '../events/eventsAccess'
import { addableKind } from '../events/eventsAdding'
import { linksOf } from '../events/eventsLinks'

addableKind(
  ContentClass.Result,
  { title: '成果', icon: 'e6b0', viewPath: 'apps/durationevent/cards/CtlPopRichContent' },
  { name: '成果', order: 20 },
)

answer(queryResults, call => {
  const { row, role } = eventFor(call, call.vars)
  const results = linksOf(call, row, role).filter(({ contentClassCode }) => contentClassCode === ContentClass.Result)
  return [{ contentLinks: results.map(link => ({ ...(link as ContentLink<Partial<TitleContent>>), visible: true })) }]
})

const browsing = eventAction('showDEventResult', '成果列表', 'e6b0', 20, {
  clientOptions: { menuGroup: MenuGroup.look, noChange: true },
})
menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  return row && row.purpose !== EventClass.Draft && roleIn(call, row) > Role.none ? [browsing] : []
})
