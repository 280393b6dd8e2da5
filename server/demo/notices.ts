import { EventClass } from '@/model/eventClasses'
import { inviteToEvent } from '../features/events/members'
import { aboutEvent, notify } from '../features/chat/notices'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId } from './people'

const told: [to: string, by: string, title: string, minutesAgo: number, ...events: string[]][] = [
  ['周敏', '王雨桐', '王雨桐 完成了“首页与案例页线框图”', 310, '官网与小程序改版'],
  ['周敏', '李晓明', '李晓明 把“城南门店翻新”改到了周五', 26 * 60, '城南门店翻新'],
  ['周敏', '陈思远', '陈思远 更新了预算', 28 * 60, '2027 年度预算', '年度供应商评审', '仓库盘点与条码更换'],
  ['李晓明', '周敏', '周敏 邀请你加入“秋季新品发布会”', 190, '秋季新品发布会'],
]

export function addNotices(server: TeamServer) {
  const now = Date.now()
  for (const [to, by, title, minutesAgo, ...events] of told)
    notify(server, personId(to), {
      creator: personId(by),
      title,
      about: events.map(event => aboutEvent({ idCode: demoId(EventClass.Event, event), title: event })),
      createTime: now - minutesAgo * 60_000,
    })
  const meeting = { idCode: demoId(EventClass.Event, '供应商沟通会'), title: '供应商沟通会' }
  const by = { server, db: server.db, user: { idCode: personId('陈思远') } }
  inviteToEvent(by, meeting, [{ user: personId('周敏') }], now - 24 * 60_000)
}
