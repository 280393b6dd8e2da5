import { GroupSovf } from '@/model/constants'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { queryLinkMessages, queryResults } from '@/model/eventCodes'
import { answer, type Call } from '../../answers'
import { eventAction, menu, MenuGroup } from '../../menus'
import { eventFor, eventRow, Role, roleIn } from '../events/access'
import { addableKind } from '../events/adding'
import { linkFor, linksOf } from '../events/links'
import { readComments, SEES_COMMENT } from './commentRecords'

addableKind(
  ContentClass.Result,
  { title: '成果', icon: 'e6b0', viewPath: 'apps/durationevent/cards/CtlPopRichContent' },
  { order: 20, answers: 'all' },
)

const hasNews = ({ db, user }: Call, content?: { idCode: string }) =>
  !!db.get(
    `SELECT 1 FROM comments WHERE target = ?2 AND said = 1 AND comments.creator <> ?1 AND ${SEES_COMMENT}
     AND createTime > coalesce((SELECT time FROM commentsRead WHERE user = ?1 AND target = ?2), 0)`,
    user.idCode,
    content?.idCode ?? '',
  )
answer(queryLinkMessages, call => readComments(call, linkFor(call, call.vars).link.content))

answer(queryResults, call => {
  const { row, role } = eventFor(call, call.vars)
  const results = linksOf(call, row, role).filter(({ contentClassCode }) => contentClassCode === ContentClass.Result)
  return [
    { contentLinks: results.map(link => ({ ...link, visible: true, hasNewMessage: hasNews(call, link.content) })) },
  ]
})

const browsing = eventAction('showDEventResult', '成果列表', 'e6b0', 20, {
  clientOptions: { menuGroup: MenuGroup.look, noChange: true },
})
menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  return row && row.purpose !== EventClass.Draft && roleIn(call, row) > Role.none ? [browsing] : []
})
