import { dispatch } from '@/apps/actions'
import { queryRows } from '@/components/lists/queryRows'
import { withLateMark } from '@/components/page/lateMark'
import { currentPage } from '@/kit/pages'
import { queryMembership, queryTopicMember, TopicClass, type Message, type Topic } from '@/model/messages'
import { getBeingId, isClass } from '@/model/objects'
import { showMemberInfo } from '../groups/actions'

/** Who has left the room is a person like any other. */
export async function showSender(topic: Topic, { creator }: Message) {
  const page = currentPage()!
  const { idCode } = topic
  const asked = { topicId: getBeingId(topic), userId: getBeingId(creator) }
  const [[member], [me]] = await withLateMark(
    Promise.all([queryRows(queryTopicMember, asked), queryRows(queryMembership, { idCode })]),
  ).catch(() => [[], []])
  if (!member) return dispatch('apps/user/showUserInfo', { object: creator!, parent: page })
  const isOwner = isClass(me, TopicClass.Administrator)
  return showMemberInfo({ sender: page, object: member, vars: { topic, isOwner } })
}
