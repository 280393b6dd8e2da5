import { ContentClass, EventClass } from '@/model/eventClasses'
import { eventRow, moreOf } from '../features/events/access'
import type { EventRow } from '../features/events/tables'
import { addContent, addEvent, saveMore, setMember } from '../features/events/write'
import { midnight } from '../days'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId } from './people'
import { addChecks, toFile } from './projects'

const HOUR = 3_600_000

interface Life {
  file?: [name: string, cover: string]
  /** a span of time: the day from today, and the hours */
  span?: [title: string, day: number, from: number, to: number]
  checks?: string[]
}

/** Tasks of the launch that have grown: each is an event with contents of its own. */
const grown: Record<string, Life> = {
  '舞台、灯光与直播方案评审，确认供应商报价和进场时间': {
    file: ['舞台效果图.svg', 'idea'],
    span: ['评审会', 2, 14, 16],
    checks: ['三家供应商的书面报价', '灯光总功率不超过场地上限', '直播机位不挡通道'],
  },
  媒体与嘉宾名单: { checks: ['科技媒体 12 家', '生活方式媒体 8 家', '核心客户 40 位'] },
  现场动线与签到流程彩排: { span: ['彩排', 16, 13, 15] },
  产品体验区搭建: { file: ['体验台尺寸.svg', 'tools'] },
}

function addLife(server: TeamServer, task: EventRow, { file, span, checks }: Life) {
  if (file) saveMore(server, task.idCode, { ...moreOf(task), attachments: [toFile(file, 48)] })
  if (span) {
    const [title, day, from, to] = span
    const at = (hour: number) => new Date(midnight(day) + hour * HOUR).toISOString()
    const data = { startTime: at(from), endTime: at(to) }
    addContent(server, { event: task.idCode, kind: ContentClass.TimeSection, creator: task.creator, title, data })
  }
  if (checks)
    addChecks(
      server,
      task,
      '要点',
      checks.map(title => ({ title })),
    )
}

/** What is none of many stands in its project as a card. */
function addCard(server: TeamServer) {
  const parent = eventRow(server, demoId(EventClass.Event, '仓库盘点与条码更换'))!
  const { creator, tenant, changedAt: time } = parent
  const more = { text: '新标签纸比旧的窄 2 毫米，边距要重设。先打 20 张，贴在 A 区试扫。' }
  const purpose = EventClass.Task
  const printer = addEvent(server, { purpose, title: '标签打印机调试', parent, creator, tenant, time, more })
  setMember(server, printer.idCode, personId('孙浩然'), { executor: 1 })
  const subEvent = printer.idCode
  addContent(server, { event: parent.idCode, kind: ContentClass.SubEvent, creator, subEvent, time })
}

export function addTaskContents(server: TeamServer) {
  addCard(server)
  for (const [title, life] of Object.entries(grown))
    addLife(server, eventRow(server, demoId(EventClass.Event, `秋季新品发布会 ${title}`))!, life)
}
