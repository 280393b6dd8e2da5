import { ContentClass, EventClass } from '@/model/eventClasses'
import { eventRow } from '../features/events/access'
import type { EventRow } from '../features/events/tables'
import { addContent, addEvent, addItem, setMember } from '../features/events/write'
import { addTimes } from '../features/schedules/times'
import { midnight } from '../days'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId } from './people'

const HOUR = 3_600_000

interface Held {
  title: string
  /** the day from today, and the hours */
  span?: [day: number, from: number, to: number]
  people?: string[]
  /** who of them has agreed to come */
  accepted?: string[]
}
const meetings: Held[] = [
  { title: '讲解打分表', span: [-6, 10, 11], people: ['赵一帆', '周敏', '孙浩然'] },
  { title: '现场评审：前六家', span: [8, 14, 17], people: ['赵一帆', '周敏'], accepted: ['陈思远', '赵一帆'] },
  { title: '确定约谈名单' },
]
const requirements = ['每家至少两人打分', '交期按合同日期计算', '低于 70 分的附上理由']

const addList = (server: TeamServer, { idCode, creator }: EventRow, kind: string, title: string) =>
  addContent(server, { event: idCode, kind, creator, title }).content

function addMeeting(server: TeamServer, parent: EventRow, list: string, { title, span, people = [], accepted }: Held) {
  const { creator, tenant } = parent
  const at = (hour: number) => new Date(midnight(span?.[0]) + hour * HOUR).toISOString()
  const times = span && { startTime: at(span[1]), endTime: at(span[2]) }
  const meeting = addEvent(server, { purpose: EventClass.Meeting, title, parent, creator, tenant, ...times })
  const { idCode } = meeting
  for (const name of people) setMember(server, idCode, personId(name))
  addTimes(server, meeting)
  if (accepted) server.db.run('UPDATE events SET needConfirm = 1 WHERE idCode = ?', idCode)
  for (const name of accepted ?? []) server.db.insert('scheduleAccepts', { event: idCode, user: personId(name) })
  addItem(server, { list, kind: ContentClass.MeetingItem, creator, event: idCode })
}

/** What is looked at once a year needs meetings and rules that hold for everybody. */
export function addSupplierReview(server: TeamServer) {
  const review = eventRow(server, demoId(EventClass.Event, '年度供应商评审'))!
  const list = addList(server, review, ContentClass.MeetingList, '评审会议')
  for (const meeting of meetings) addMeeting(server, review, list, meeting)

  const rules = addList(server, review, ContentClass.RequirementList, '评审要求')
  const { creator, tenant } = review
  for (const title of requirements) {
    const { idCode: event } = addEvent(server, { purpose: EventClass.Simple, title, parent: review, creator, tenant })
    addItem(server, { list: rules, kind: ContentClass.RequirementItem, creator, event })
  }
}
