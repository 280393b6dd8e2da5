import { whileLoading } from '@/components/page/underMark'
import { writeNote } from '@/components/writeNote'
import type { PageHandle } from '@/kit/pages'
import { toast } from '@/kit/voices'
import type { FuncCode } from '@/model/codes'
import * as codes from '@/model/messages'
import type { Topic, TopicMember } from '@/model/messages'
import type { UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { answerOf, showDialog } from '@/services/dialogs'
import { rewriting } from '@/services/rewriting'
import { choosePartners, chooseTopicMembers } from '@/apps/user/contacts/dialogs'
import { QNMsgService } from '@/services/chat/messageService'
import type { SelectRow } from '@/apps/user/contacts/protocol'
import { chooseChildTopic, nameTopic, renameTopic, type Named } from './dialogs'

const { DC, uiService } = $utils

interface TopicParams {
  object: Topic
  sender?: PageHandle | null
}
interface NewTopicParams extends Partial<TopicParams> {
  vars?: { notOpenBox?: boolean; title?: string }
}

const run = <Vars, Result>(code: FuncCode<Vars, Result>, object: { idCode: string } | null, vars: Vars) =>
  uiService.executeBlAction(code, { object, vars })

const usersOf = (persons: SelectRow[]) => persons.map(({ user }) => ({ user }))

const open = (object: Topic) => uiService.enterField({ group: DC.GroupSovv.detailPage }, { object })

/** The room of two with this person. */
export const enterTopicPrivate = ({ object }: { object: UserRecord }): Promise<Topic> =>
  whileLoading(async () => {
    const topic = await QNMsgService.getTopicPrivate(object)
    await open(topic)
    return topic
  }, '进入聊天')

/**
 * A new group of partners, inside another one's when that is given, and its room unless the caller goes on with it.
 * Rejects when the user gives up.
 */
export async function addTopic({ object, vars = {} }: NewTopicParams): Promise<Topic> {
  const parent = object ? { idCode: object.idCode } : null
  let topic: Topic
  await writeNote<Named>(
    { persons: [], title: '' },
    {
      ask: ({ persons: ticked, title }) => answerOf(nameTopic, { object, vars: { ...vars, title, ticked } }),
      async save({ persons, title }) {
        topic = (await run(codes.addTopic, parent, { members: usersOf(persons), title })).result
      },
    },
  )
  await QNMsgService.renew()
  if (!vars.notOpenBox) await open(topic!)
  return topic!
}

/** One of the rooms that belong to a room. */
export async function enterChildTopic({ object }: TopicParams): Promise<void> {
  const { topic } = await answerOf(chooseChildTopic, { object })
  await open(topic)
}

export async function setTopic({ object }: TopicParams): Promise<void> {
  const { idCode, title: before = '' } = object
  const inWords = rewriting()
  object.title = await writeNote(before, {
    ask: async title => (await answerOf(renameTopic, { object: { ...object, title } })).vars.title,
    save: text =>
      inWords(text, before, (title, known) => run(codes.setTopic, { idCode }, { title, _base: { title: known } })),
  })
  void $utils.publish(null, object)
  await QNMsgService.renew()
}

const load = async ({ idCode }: Topic) => {
  const object = { idCode }
  return (await uiService.query({ templateCode: codes.queryTopic }, { object, vars: object })).result[0]
}

export async function addTopicMember({ object }: TopicParams): Promise<void> {
  const members = (await load(object))?.members
  const vars = {
    persons: members,
    selectType: 'checkbox',
    limitCount: 50,
    needsSomebody: true,
    options: { excludeChecked: true },
  }
  await writeNote<SelectRow[]>([], {
    ask: async ticked => (await answerOf(choosePartners, { vars: { ...vars, ticked } }, '添加群成员')).persons,
    save: persons => run(codes.addTopicMembers, { idCode: object.idCode }, { members: usersOf(persons) }),
  })
  toast('添加成功')
}

export async function delTopicMember({ object }: TopicParams): Promise<void> {
  // who runs the group can't be taken out of it
  const vars = { needsSomebody: true, options: { excludeSelf: true, excludeOwner: true } }
  const { persons } = await answerOf(chooseTopicMembers, { object, vars }, '删除群成员')
  await run(codes.removeTopicMembers, { idCode: object.idCode }, { members: usersOf(persons) })
  toast('删除成功')
}

interface MemberParams {
  sender?: PageHandle | null
  object: TopicMember
  vars: { topic: Topic; isOwner: boolean }
}
/** Settles when the card is closed. */
export const showMemberInfo = ({ sender, object, vars }: MemberParams): Promise<void> =>
  new Promise(closed => {
    const view = { viewPath: 'message/pages/manage/FrmMemberInfo', title: '成员信息' } as const
    showDialog(sender, { size: 'middle' }, { object, vars, view, events: { close: () => closed() } })
  })

export async function manage({ object }: TopicParams): Promise<void> {
  showDialog(null, {}, { object, view: { viewPath: 'message/pages/manage/FrmRoomManage', title: '群管理' } })
}
