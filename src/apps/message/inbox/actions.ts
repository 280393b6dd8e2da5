import { switchTab } from '@/kit/pages'
import { readNotices, type Receival, type Topic } from '@/model/messages'
import type { ObjectRecord, UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { QNMsgService } from '@/services/chat/messageService'

/** What menus and views of the server name: for a room, or for the user's box of it. */
interface BoxParams {
  object: { idCode: string; topic?: { idCode: string } }
}
const roomOf = ({ object }: BoxParams) => object.topic ?? object

export const topInbox = (params: BoxParams): Promise<void> =>
  QNMsgService.setInboxTopped({ topic: roomOf(params), topped: false })
export const untopInbox = (params: BoxParams): Promise<void> =>
  QNMsgService.setInboxTopped({ topic: roomOf(params), topped: true })
export const readInbox = (params: BoxParams): Promise<void> => QNMsgService.readInbox(roomOf(params))

/** How much is unread in a room; null for nothing. */
export const getRedDot = async (params: BoxParams): Promise<number | null> =>
  (await QNMsgService.getMsgBoxByTopic(roomOf(params)))?.newCount || null

export async function readMessage({ object, vars }: { object?: ObjectRecord; vars: Receival[] }): Promise<void> {
  await $utils.uiService.executeBlAction(readNotices, { object, vars: { receivals: vars } })
}

export const getTopicPrivate = ({ object }: { object: UserRecord }): Promise<Topic> =>
  QNMsgService.getTopicPrivate(object)

export async function home(): Promise<void> {
  await switchTab('/pages/apps/message/pages/FrmMessageList')
}
