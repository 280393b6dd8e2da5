import { queryRows } from '@/components/lists/queryRows'
import { modal } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import { queryShutOut, type Topic } from '@/model/messages'
import { getClassCode, type ObjectRecord, type UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { nameOf } from '../room/messageTexts'

const MOST_NAMES = 5

/** Tells who of those that get something can't open it. True when it is to be sent all the same. */
export async function sendsAnyway(
  about: Pick<ObjectRecord, 'idCode'>[],
  { topic, people = [] }: { topic?: Pick<Topic, 'idCode'>; people?: UserRecord[] },
): Promise<boolean> {
  const events = about.map(({ idCode }) => idCode).filter(idCode => getClassCode(idCode) === EventClass.Event)
  if (!events.length) return true
  const vars = { events, topic: topic?.idCode, users: people.map(({ idCode }) => idCode) }
  const shutOut = await queryRows(queryShutOut, vars).catch(error => {
    // what is written without a network goes all the same
    $utils.qnLogs.log('核对接收人权限出错', error)
    return []
  })
  if (!shutOut.length) return true
  const names = shutOut.slice(0, MOST_NAMES).map(nameOf).join('、')
  const who = shutOut.length > MOST_NAMES ? `${names}等${shutOut.length}人` : names
  const { confirm } = await modal({ title: '提示', content: `${who}没有权限打开此事项，仍要发送吗？` })
  return confirm
}
