import type { IconCode } from '@/components/icons/table'
import { FunctionType, GroupSovf, GroupSovv } from '@/model/constants'
import { MESSAGE_MENU, TopicClass } from '@/model/messages'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { ThingClass } from '@/model/things'
import { type ActionIn, clientAction, eventAction, menu, MenuGroup, view } from '../../menus'
import { contentOf, messageRow } from './records'
import { personIn, topicRow } from './rooms'
import { canBeTask } from './tasks'
import { thingOf, TopicRole } from './tables'
import { eventRow, isCommon, Role, roleIn } from '../events/access'
import { linkFor } from '../events/links'

view(
  { group: GroupSovv.detailPage, classCode: TopicClass.Topic },
  {
    viewPath: 'message/pages/FrmMessageRoom',
    clientOptions: { customHeader: { viewPath: 'apps/message/cards/CrdRoomTitle' } },
  },
)

const entry = (action: ActionIn<'message'>, name: string, icon: IconCode, order: number) =>
  clientAction(`apps/message/${action}`, name, icon, order)

menu({ group: GroupSovf.menu, tag: TopicClass.Topic }, call => {
  const topic = topicRow(call, call.object.idCode)
  const me = topic && personIn(call, topic.idCode, call.user.idCode)
  if (!topic || !me) return []
  const manages = topic.kind === 'group' && me.role >= TopicRole.administrator
  return [
    entry('manage', '群管理', 'ea06', 10),
    ...(manages
      ? [
          entry('addTopicMember', '添加群成员', 'e668', 20),
          entry('setTopic', '修改群名称', 'e6a6', 30),
          entry('delTopicMember', '删除群成员', 'e6c8', 40),
        ]
      : []),
    ...(topic.kind === 'event' ? [entry('enterChildTopic', '项目子群', 'ea02', 15)] : []),
    entry('addTopic', '建立工作群', 'ea04', 50),
  ]
})

/** The room does it by itself. */
const selecting = {
  functionCode: 'apps/message/selectMessages',
  functionType: FunctionType.Client,
  name: '多选',
  icon: 'ea03',
  order: 26,
}

menu({ group: GroupSovf.menu, tag: MESSAGE_MENU }, call => {
  const message = messageRow(call, call.object.idCode)
  const me = message && personIn(call, message.topic, call.user.idCode)
  if (!me) return []
  const { text } = contentOf(call, message.content)
  return [
    entry('replyToMessage', '回复', 'e606', 10),
    ...(thingOf(message)?.classCode === ThingClass.Task ? [entry('submitToMessage', '提交', 'e6b9', 15)] : []),
    ...(text ? [entry('copyMessage', '复制', 'e6b0', 20)] : []),
    ...(canBeTask(call, message) ? [entry('forwardAsTask', '转为任务', 'e6e4', 22)] : []),
    ...(message.isPrivate ? [] : [entry('forwardMessage', '转发', 'ea20', 24), selecting]),
    ...(me.role >= TopicRole.administrator ? [entry('blockMessage', '屏蔽', 'e6b4', 30)] : []),
  ]
})

/** A content is brought to where the event's people talk, and they can answer it there. */
menu({ group: GroupSovf.menu, tag: ContentClass.Link }, call => {
  const { row, link } = linkFor(call, call.object)
  const isMember = call.db.get('SELECT 1 FROM eventMembers WHERE event = ? AND user = ?', row.idCode, call.user.idCode)
  return isMember && !link.isPrivate
    ? [eventAction('sendToTopic', '发送到对话', 'ea04', 15, { clientOptions: { noChange: true } })]
    : []
})

menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  if (!row || !isCommon(call.server, row) || roleIn(call, row) === Role.none) return []
  return [
    { ...entry('shareEvent', '发送消息', 'ea04', 26), clientOptions: { menuGroup: MenuGroup.share, noChange: true } },
  ]
})
