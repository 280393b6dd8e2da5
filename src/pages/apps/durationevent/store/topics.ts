import { hideLoading, showLoading } from '@/kit/voices'
import { pullTopic, sendLinkToTopic, type Message, type Topic } from '@/model/messages'
import type { ContentLink, DEvent } from '@/model/events'
import { $utils } from '@/services'
import { Failure } from '@/services/failure'

const { DC, uiService } = $utils

/** The room where an event's members talk, with the user's own box of it. */
export async function getTopic({ object }: { object: Pick<DEvent, 'idCode'> }): Promise<Topic> {
  const { result } = await uiService.executeBffAction(pullTopic, { object: { idCode: object.idCode } })
  if (!result) throw new Failure('只有成员可以参与对话')
  const { QNMsgService } = await import('@/services/messageService')
  await QNMsgService.sync()
  return result
}

export async function openTopic({ object }: { object: Topic }): Promise<void> {
  await uiService.enterField({ group: DC.GroupSovv.detailPage }, { object })
}

export async function showDEventMessage({ object }: { object: Pick<DEvent, 'idCode'> }): Promise<Topic> {
  const topic = await getTopic({ object })
  await openTopic({ object: topic })
  return topic
}

/** Tells the event's members of one of its contents, and goes where they talk about it. */
export async function sendToTopic({ object }: { object: ContentLink }): Promise<Message> {
  showLoading()
  try {
    const { result } = await uiService.executeBffAction(sendLinkToTopic, { object: { idCode: object.idCode } })
    await openTopic({ object: await getTopic({ object: object.source! }) })
    return result
  } finally {
    hideLoading()
  }
}
