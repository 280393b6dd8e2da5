import { whileLoading } from '@/components/page/underMark'
import { needed } from '@/kit/late'
import { pullSystemTopic, pullTopic, sendLinkToTopic, type Message, type Topic } from '@/model/messages'
import type { ContentLink, DEvent } from '@/model/events'
import { $utils } from '@/services'
import { Failure } from '@/services/failure'

const { DC, uiService } = $utils

interface EventParams {
  object: Pick<DEvent, 'idCode'>
  vars?: { object?: Pick<DEvent, 'idCode'> }
}

/** With the user's own box of it. */
async function boxed(topic: Topic): Promise<Topic> {
  const { QNMsgService } = await needed(() => import('@/services/chat/messageService'))
  await QNMsgService.sync()
  return topic
}

/** The room where an event's members talk. */
export async function getTopic({ object }: EventParams): Promise<Topic> {
  const { result } = await uiService.executeBffAction(pullTopic, { object: { idCode: object.idCode } })
  if (!result) throw new Failure('只有成员可以参与对话')
  return boxed(result)
}

/** The room where the user asks the event's assistant. */
export async function getSystemTopic({ object, vars }: EventParams): Promise<Topic> {
  const asked = { object: { idCode: object.idCode }, ...vars, userId: DC.getSubject().idCode }
  return boxed((await uiService.executeBffAction(pullSystemTopic, { vars: asked })).result)
}

export async function openTopic({ object }: { object: Topic }): Promise<void> {
  await uiService.enterField({ group: DC.GroupSovv.detailPage }, { object })
}

export async function showDEventMessage(params: EventParams): Promise<Topic> {
  const topic = await getTopic(params)
  await openTopic({ object: topic })
  return topic
}

export async function enterAssistant(params: EventParams): Promise<Topic> {
  const topic = await getSystemTopic(params)
  await openTopic({ object: topic })
  return topic
}

/** Tells the event's members of one of its contents, and goes where they talk about it. */
export async function sendToTopic({ object }: { object: ContentLink }): Promise<Message> {
  return whileLoading(async () => {
    const { result } = await uiService.executeBffAction(sendLinkToTopic, { object: { idCode: object.idCode } })
    await openTopic({ object: await getTopic({ object: object.source! }) })
    return result
  })
}
