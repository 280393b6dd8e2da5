import { expect, test } from 'vitest'
import { createContract } from '@/model/contracts'
import { ContentClass, EventClass } from '@/model/eventClasses'
import {
  deleteContent,
  getEventContentLinks,
  queryLinkDetail,
  setLinkPrivate,
  setTimeSection,
} from '@/model/eventCodes'
import { bulkSetSchedule, getRepeatSchedules, setSchedule } from '@/model/schedules'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { startTeam } from '../../testTeam'

const team = startTeam()
const { call } = team

test('a span of time may go on after midnight, and be reminded of; an event can’t end before it begins', async () => {
  const object = { idCode: demoId(EventClass.Event, '秋季新品发布会') }
  const { contentLinks } = await call('周敏', getEventContentLinks, { object })
  const linkOf = (kind: string) => contentLinks.find(({ contentClassCode }) => contentClassCode === kind)!
  const night = { startTime: '2027-01-08T14:00:00.000Z', endTime: '2027-01-07T18:00:00.000Z' }
  const set = (kind: string) => call('周敏', setTimeSection, { object: linkOf(kind).content!, vars: night })

  await set(ContentClass.TimeSection)
  const { idCode } = linkOf(ContentClass.TimeSection)
  await call('周敏', setSchedule, { object: { idCode }, vars: { title: '彩排', ...night, remind: true, interval: 0 } })
  const [link] = await call('周敏', queryLinkDetail, { vars: { idCode } })
  expect(link).toMatchObject({ content: night, remind: true })
  // in a calendar it ends on the next day
  const [beginDate, endDate] = ['2027-01-07T16:00:00.000Z', '2027-01-08T16:00:00.000Z']
  const dates = await call('周敏', getRepeatSchedules, { vars: { beginDate, endDate, ownerIdCode: '' } })
  const entry = { startTime: night.startTime, endTime: '2027-01-08T18:00:00.000Z' }
  expect(dates.find(({ title }) => title === '彩排')).toMatchObject(entry)
  await expect(set(ContentClass.Schedule)).rejects.toThrow('结束时间不能早于开始时间')
})

test.each([
  [ContentClass.Schedule, { startDate: '2027-01-08', startTime: 11 * 60, endTime: 16 * 60 }],
  [ContentClass.TimeSection, { startTime: '2027-01-08T03:00:00.000Z', endTime: '2027-01-08T08:00:00.000Z' }],
])('whoever moves one end keeps the other where a colleague has put it meanwhile: %s', async (kind, moved) => {
  const event = { idCode: demoId(EventClass.Event, '秋季新品发布会') }
  const at = (from: number, to: number) => ({
    startTime: `2027-01-08T0${from}:00:00.000Z`,
    endTime: `2027-01-08T0${to}:00:00.000Z`,
  })
  const { contentLinks } = await call('周敏', getEventContentLinks, { object: event })
  const { idCode, content } = contentLinks.find(({ contentClassCode }) => contentClassCode === kind)!
  const object = content!
  await call('李晓明', setTimeSection, { object, vars: at(1, 8) })
  await call('周敏', setTimeSection, { object, vars: { ...at(3, 5), _base: at(1, 5) } })
  const [link] = await call('周敏', queryLinkDetail, { vars: { idCode } })
  expect(link!.content).toMatchObject(moved)
})

test('a span moves and goes in the calendars of all to whom it was pushed', async () => {
  const object = { idCode: demoId(EventClass.Event, '秋季新品发布会') }
  const { contentLinks } = await call('周敏', getEventContentLinks, { object })
  const { idCode, content } = contentLinks.find(one => one.contentClassCode === ContentClass.TimeSection)!
  const times = (day: string) => ({ startTime: `${day}T02:00:00.000Z`, endTime: `${day}T04:00:00.000Z` })
  const ownerList = [{ user: { idCode: personId('李晓明') } }]
  const reminder = { remind: true, interval: -600_000 }
  await call('周敏', setTimeSection, { object: content!, vars: times('2027-01-23') })
  const vars = { title: '彩排', ...times('2027-01-23'), ...reminder, ownerList }
  const push = () => call('周敏', bulkSetSchedule, { object: { idCode }, vars } as never)
  await push()

  const entries = () =>
    team.server.db.all(
      'SELECT startTime, endTime, interval FROM schedules WHERE user = ? AND link = ?',
      personId('李晓明'),
      idCode,
    )
  await call('周敏', setTimeSection, { object: content!, vars: times('2027-01-28') })
  expect(entries()).toEqual([{ ...times('2027-01-28'), interval: -600_000 }])
  // from a page that still shows where it was
  await push()
  await call('李晓明', setSchedule, { object: { idCode }, vars })
  expect(entries()).toEqual([{ ...times('2027-01-28'), interval: -600_000 }])

  // whoever reads a snapshot is reminded of the span itself
  const { idCode: snapshot } = await call('周敏', createContract, { object })
  const { contentLinks: kept } = await call('李晓明', getEventContentLinks, { object: { idCode: snapshot } })
  const { idCode: copy } = kept.find(one => one.contentClassCode === ContentClass.TimeSection)!
  const readReminder = async () => (await call('李晓明', queryLinkDetail, { vars: { idCode: copy } }))[0]
  expect(await readReminder()).toMatchObject({ remind: true, interval: -600_000 })
  await call('李晓明', setSchedule, { object: { idCode: copy }, vars: { ...vars, interval: 0 } })
  expect(await readReminder()).toMatchObject({ remind: true, interval: 0 })
  expect(entries()).toEqual([{ ...times('2027-01-28'), interval: 0 }])

  // whoever sees it no more hears of no new times
  await call('周敏', setLinkPrivate, { object: { idCode }, vars: { isPrivate: 1, whiteList: [] } })
  await call('周敏', setTimeSection, { object: content!, vars: times('2027-01-30') })
  expect(entries()).toEqual([{ ...times('2027-01-28'), interval: 0 }])

  await call('周敏', deleteContent, { object: { idCode } })
  expect(entries()).toEqual([])
})
