import { EventClass } from '@/model/eventClasses'
import { addEvent, setMember } from '../features/events/write'
import type { RepeatRule } from '../features/schedules/tables'
import { addTimes } from '../features/schedules/times'
import { midnight } from '../days'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId, workspaceId, type people } from './people'

type Name = (typeof people)[number][0]

interface DemoDate {
  title: string
  /** who made it, and the others */
  people: Name[]
  /** days from today; hours of that day, or none for the day as a whole */
  day: number
  hours?: [number, number]
  purpose?: string
  finished?: boolean
  repeat?: RepeatRule
}

const dates: DemoDate[] = [
  {
    title: '供应商年度评审会',
    people: ['周敏', '陈思远', '赵一帆'],
    day: 0,
    hours: [9.5, 10.5],
    purpose: EventClass.Conference,
    finished: true,
  },
  {
    title: '设计组站会',
    people: ['王雨桐', '周敏', '李晓明', '陈思远'],
    day: -7,
    hours: [11, 11.25],
    repeat: { unit: 2, days: [1, 2, 3, 4, 5] },
  },
  { title: '城南门店现场走查', people: ['李晓明', '周敏', '赵一帆'], day: 0, hours: [14, 15.5] },
  { title: '与印厂核对邀请函交期和烫金工艺', people: ['周敏'], day: 0, hours: [15, 17] },
  { title: '部门聚餐', people: ['林可欣', '周敏', '王雨桐'], day: 1, hours: [18.5, 20] },
  { title: '团队出游', people: ['何佳怡', '周敏', '李晓明', '林可欣'], day: 3 },
  { title: '提交报销', people: ['周敏'], day: -1, hours: [16, 16.5] },
]

const HOUR = 3_600_000
const WHOLE_DAY = [0, 24 - 1 / HOUR] as const

export function addDates(server: TeamServer) {
  for (const { title, people: members, day, hours = WHOLE_DAY, purpose = EventClass.Memo, finished, repeat } of dates) {
    const [start, end] = hours.map(hour => new Date(midnight(day) + Math.round(hour * HOUR)).toISOString())
    const [maker, ...others] = members
    const row = addEvent(server, {
      idCode: demoId(EventClass.Event, title),
      purpose,
      title,
      tenant: workspaceId('山岚设计'),
      creator: personId(maker!),
      startTime: start,
      endTime: end,
      finished,
    })
    others.forEach(name => setMember(server, row.idCode, personId(name)))
    addTimes(server, row)
    if (repeat) server.db.run('UPDATE events SET repeatRule = ? WHERE idCode = ?', JSON.stringify(repeat), row.idCode)
  }
}
