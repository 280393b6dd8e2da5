import { ContentClass, EventClass } from '@/model/eventClasses'
import { TopicClass } from '@/model/messages'
import { ThingClass } from '@/model/things'
import { boxOf, markRead } from '../features/chat/inboxes'
import { forward } from '../features/chat/forwarding'
import { post } from '../features/chat/messages'
import { addRoom, eventRoom, privateRoom, type Caller } from '../features/chat/rooms'
import { aboutEvent } from '../features/chat/notices'
import { eventRow, Role } from '../features/events/access'
import { linksOf } from '../features/events/links'
import type { MessageRow } from '../features/chat/tables'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId } from './people'

type Line = [who: string, text: string, minutesAgo: number, thing?: [kind: ThingClass, event: string]]
const DAY = 24 * 60

const inEvents: Record<string, Line[]> = {
  秋季新品发布会: [
    ['王雨桐', '舞台灯光方案出来了，大屏从 8 米改成 10 米，两侧各加一组面光。', 96],
    ['周敏', '收到。预算会超吗？', 90],
    ['李晓明', '供应商同意总价不变，下午两点我去现场再量一次层高。', 18],
    ['周敏', '好，我也到。量完直接把尺寸更新到“舞台、灯光与直播方案评审”里。', 15],
    ['陈思远', '邀请函今天寄出 86 份。', 13],
    ['王雨桐', '舞台灯光方案已更新，请大家今天内确认', 12],
  ],
  城南门店翻新: [
    ['李晓明', '城南门店现场走查', DAY + 100, [ThingClass.Schedule, '城南门店现场走查']],
    ['李晓明', '吧台石材到货了，比样板深半个色号。', DAY + 95],
    ['周敏', '能接受，和木纹更配。', DAY + 80],
    ['李晓明', '水电验收改到周五', DAY + 62],
  ],
  '客户服务手册 2.0': [
    ['周敏', '版式与插图', 4 * DAY + 90, [ThingClass.Task, '客户服务手册 2.0 版式与插图']],
    ['周敏', '退换货流程', 4 * DAY + 88, [ThingClass.Task, '客户服务手册 2.0 退换货流程']],
    ['何佳怡', '终稿在第二章，流程图也换成新的了', 3 * DAY + 230, [ThingClass.Feedback, '客户服务手册 2.0 退换货流程']],
    ['何佳怡', '第三章的截图需要重新截一遍', 3 * DAY + 200],
  ],
}

const pairs: [one: string, other: string, lines: Line[]][] = [
  [
    '周敏',
    '李晓明',
    [
      ['周敏', '我带上图纸，两点在正门等你', 42],
      ['李晓明', '好的，下午两点现场见', 39],
    ],
  ],
  ['周敏', '陈思远', [['陈思远', '供应商评分表我放在预算里了，你先看第二页', 83]]],
  ['周敏', '林可欣', [['林可欣', '简历我先筛一轮，晚点发你', DAY + 130]]],
]

const PURCHASE: Line[] = [
  ['陈思远', '标签打印机换了新的色带，旧的先别扔', 2 * DAY],
  ['赵一帆', '条码枪到货了，明早开始换标', 56],
]

/** Somebody who isn't in a project reads a part of it. */
function sendContent(caller: Caller, to: string, title: string, createTime: number) {
  const event = eventRow(caller.server, demoId(EventClass.Event, title))!
  const [link] = linksOf(caller, event, Role.member).filter(
    ({ contentClassCode }) => contentClassCode === ContentClass.SubEventList,
  )
  const about = { ...aboutEvent(event), idCode: link!.idCode, classCodes: [ContentClass.Link] }
  const content = { text: link!.title, relatedTos: [about] }
  post(caller, { topic: privateRoom(caller, personId(to)), content, createTime })
}

/** Talk about the demo projects: some of it is still unread for its first user. */
export function addChats(server: TeamServer) {
  const { db } = server
  const now = Date.now()
  const as = (name: string) => ({ server, db, user: { idCode: personId(name) } })
  const say = (topic: string, lines: Line[]) => {
    for (const [who, text, minutesAgo, [classCode, event] = []] of lines) {
      const thing = classCode && event ? { classCode, event: demoId(EventClass.Event, event) } : undefined
      post(as(who), { topic, content: { text }, createTime: now - minutesAgo * 60_000, thing })
      markRead(as(who), topic)
    }
  }
  for (const [title, lines] of Object.entries(inEvents)) {
    const event = demoId(EventClass.Event, title)
    const { creator } = db.get<{ creator: string }>('SELECT creator FROM events WHERE idCode = ?', event)!
    say(eventRoom(as('周敏'), event, creator), lines)
  }
  sendContent(as('周敏'), '陈思远', '官网与小程序改版', now - 2 * DAY * 60_000)
  const purchase = addRoom(
    { db },
    {
      idCode: demoId(TopicClass.Topic, '采购与供应'),
      kind: 'group',
      title: '采购与供应',
      creator: personId('陈思远'),
      members: ['陈思远', '赵一帆', '周敏', '孙浩然'].map(personId),
    },
  )
  say(purchase, PURCHASE)

  const launch = eventRoom(as('周敏'), demoId(EventClass.Event, '秋季新品发布会'), '')
  const stage = addRoom(
    { db },
    {
      kind: 'group',
      title: '舞台与灯光组',
      creator: personId('王雨桐'),
      members: ['王雨桐', '周敏', '李晓明'].map(personId),
      parent: launch,
      createTime: now - 5 * DAY * 60_000,
    },
  )
  const said = (topic: string) =>
    db.all<MessageRow>('SELECT * FROM messages WHERE topic = ? ORDER BY idx LIMIT 3', topic)
  const before = (minutesAgo: number) => now - minutesAgo * 60_000
  forward(as('王雨桐'), stage, said(launch), before(80))
  say(stage, [['王雨桐', '灯架清单我晚点发在这里', 70]])
  // a collection inside another
  forward(as('周敏'), privateRoom(as('周敏'), personId('李晓明')), said(stage), before(60))

  for (const [one, other, lines] of pairs) say(privateRoom(as(one), personId(other)), lines)
  boxOf(as('周敏'), launch)
  db.run('UPDATE inboxes SET topped = 1 WHERE topic = ? AND user = ?', launch, personId('周敏'))
}
