import { EventClass } from '../../src/model/eventClasses'
import { notify } from '../features/notices'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId } from './people'

const told: [to: string, by: string, title: string, minutesAgo: number, event?: string][] = [
  ['周敏', '陈思远', '陈思远 邀请你加入“2027 年度预算”', 24, '2027 年度预算'],
  ['周敏', '李晓明', '李晓明 把“城南门店翻新”改到了周五', 26 * 60, '城南门店翻新'],
  ['李晓明', '周敏', '周敏 邀请你加入“秋季新品发布会”', 190, '秋季新品发布会'],
]

export function addNotices(server: TeamServer) {
  const now = Date.now()
  for (const [to, by, title, minutesAgo, event] of told)
    notify(server, personId(to), {
      creator: personId(by),
      title,
      about: event
        ? [{ idCode: demoId(EventClass.Event, event), classCodes: [EventClass.Event], title: event }]
        : undefined,
      createTime: now - minutesAgo * 60_000,
    })
}
