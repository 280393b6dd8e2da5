/*
 * Opens the card of whoever wrote a message: the member's card if the sender is still in the room,
 * else the general user card. The members are asked for anew.
 */
import { dispatch } from '@/app/actions'
import { queryRows } from '@/components/lists/queryRows'
import { currentPage } from '@/kit/pages'
import { queryTopic, TopicClass, type Message, type Topic } from '@/model/messages'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'

/** Who has left the room is a person like any other. */
export async function showSender(topic: Topic, { creator }: Message) {
  const page = currentPage()!
  // A failed query or an empty answer leaves no members, which leads to the user card.
  const [{ members = [] } = {} as Topic] = await queryRows(queryTopic, { idCode: topic.idCode }).catch(() => [])
  const find = (idCode?: string) => members.find(({ user }) => user.idCode === idCode)
  const member = find(creator?.idCode)
  if (!member) return dispatch('apps/user/showUserInfo', { object: creator!, parent: page })
  // This is about the user who looks, not about the sender.
  const isOwner = isClass(find($utils.DC.getSubject().idCode), TopicClass.Administrator)
  return dispatch('apps/message/showMemberInfo', { sender: page, object: member, vars: { topic, isOwner } })
}
