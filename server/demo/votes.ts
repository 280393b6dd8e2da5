import { EventClass } from '@/model/eventClasses'
import { newIdCode } from '@/model/objects'
import { VoteClass } from '@/model/votes'
import { cardOf } from '../features/chat/cards'
import { markRead } from '../features/chat/inboxes'
import { post } from '../features/chat/messages'
import { eventRoom } from '../features/chat/rooms'
import { addContent, addItem } from '../features/events/write'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId, type people } from './people'

type Name = (typeof people)[number][0]

interface DemoVote {
  project: string
  title: string
  creator: Name
  options: Record<string, Name[]>
  anonymous?: boolean
  /** sent to where the project's people talk */
  told?: boolean
}

const votes: DemoVote[] = [
  {
    project: '城南门店翻新',
    title: '吧台台面选哪种？',
    creator: '赵一帆',
    options: { 白蜡木: ['李晓明', '孙浩然'], 水磨石: ['赵一帆'], 不锈钢: [] },
    told: true,
  },
  {
    project: '办公室绿植与会议室改造',
    title: '午休时大会议室关灯吗？',
    creator: '何佳怡',
    options: { 关灯: ['何佳怡'], 不关: ['赵一帆'] },
    anonymous: true,
  },
]

export function addVotes(server: TeamServer) {
  for (const { project, title, creator, options, anonymous, told } of votes) {
    const { content } = addContent(server, {
      event: demoId(EventClass.Event, project),
      kind: VoteClass.Vote,
      creator: personId(creator),
      title,
      data: { voteState: 1, anonymous },
    })
    for (const [text, voters] of Object.entries(options)) {
      const option = addItem(server, {
        list: content,
        kind: VoteClass.Option,
        creator: personId(creator),
        title: text,
      })
      for (const name of voters) {
        const id = newIdCode(VoteClass.Record)
        server.db.insert('voteRecords', { idCode: id, vote: content, user: personId(name), option: option.idCode })
      }
    }
    if (!told) continue
    const caller = { server, db: server.db, user: { idCode: personId(creator) } }
    const topic = eventRoom(caller, demoId(EventClass.Event, project), personId(creator))
    post(caller, { topic, content: { text: title, ...cardOf(content) }, createTime: Date.now() - 24.5 * 3_600_000 })
    markRead(caller, topic)
  }
}
