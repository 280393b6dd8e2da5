import { EventClass } from '@/model/eventClasses'
import { addEvent } from '../features/events/write'
import { SYSTEM_TEAM } from '../features/knowledge/knowledge'
import type { TeamServer } from '../teamServer'
import { personId, workspaceId } from './people'
import { addTasks } from './projects'
import { addTemplateInfo } from './templates'

/** Ready-made beginnings that every workspace may take over. */
const offers: [title: string, icon: string, applied: number, text: string, tasks: string[]][] = [
  [
    '新员工入职',
    'people',
    214,
    '从发放录用通知到试用期面谈。',
    ['准备工位与账号', '第一天介绍', '第一周目标', '一个月面谈'],
  ],
  ['周例会', 'calendar', 180, '先看数据，再定下周三件事。', ['汇总本周数据', '收集议题', '记录结论和负责人']],
  ['办公室搬迁', 'store', 57, '提前两个月开始。', ['量新址尺寸', '比较搬家公司', '通知客户和快递', '退还旧址钥匙']],
]

export function addMarket(server: TeamServer) {
  server.db.run('UPDATE teams SET provider = 1 WHERE idCode = ?', workspaceId('山岚设计'))
  for (const [title, icon, applied, text, tasks] of offers) {
    const version = addEvent(server, {
      purpose: EventClass.Template,
      title,
      tenant: SYSTEM_TEAM,
      creator: personId('周敏'),
      icon: `/static/imgs/covers/${icon}.svg`,
      more: { text },
    })
    const items = tasks.map(name => ({ title: name }))
    addTasks(server, version, '任务', items)
    addTemplateInfo(server, version, { applied, isOffered: true })
  }
}
