// @vitest-environment jsdom
import dayjs from 'dayjs'
import { expect, onTestFinished, test } from 'vitest'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { getEventContentLinks } from '@/model/eventCodes'
import { getRepeatSchedules, getScheduleContent, newMemo, setScheduleContent } from '@/model/schedules'
import { actAs } from '@/services/testing'
import { demoId } from '../../../../server/demo/ids'
import { startTeam } from '../../../../server/testTeam'
import { useScheduleRules } from './useScheduleRules'

const team = startTeam()

function setZone(zone: string) {
  const { TZ } = process.env
  onTestFinished(() => void (TZ === undefined ? delete process.env.TZ : (process.env.TZ = TZ)))
  process.env.TZ = zone
}

test('whoever sets a reminder leaves the end where a colleague has just moved it', async () => {
  const event = { idCode: demoId(EventClass.Event, '秋季新品发布会') }
  const { contentLinks } = await team.call('周敏', getEventContentLinks, { object: event })
  const object = contentLinks.find(({ contentClassCode }) => contentClassCode === ContentClass.Schedule)!.content!
  const stored = () => team.call('周敏', getScheduleContent, { object })
  const days = { startDate: '2027-01-04', endDate: '2027-01-08', startTime: -1, endTime: -1 }
  const move = (endDate: string) =>
    team.call('李晓明', setScheduleContent, { object, vars: { ...days, endDate, idCode: object.idCode! } })
  await move('2027-01-08')

  actAs(team, '周敏')
  const { rules, status, save } = useScheduleRules(object.idCode!)
  await expect.poll(() => status.value).toBe('noMore')
  await move('2027-01-15')
  Object.assign(rules, { remind: true, remindInterval: -15 })
  await save()
  expect(await stored()).toMatchObject({ startDate: '2027-01-04', endDate: '2027-01-15' })
})

test.each([
  // what is set on the card, and what is done in the dialog
  [
    'an hour later',
    { startTime: 840 },
    ({ setStart }) => setStart({ date: '2027-03-11', time: 900 }),
    [900, '2027-03-11', -1],
  ],
  ['with a length', { startTime: 840 }, ({ rules }) => void (rules.duration = 60), [840, '2027-03-10', 900]],
  ['with a reminder', { endTime: 1080 }, ({ rules }) => void (rules.remind = true), [-1, '2027-03-10', 1080]],
  [
    'with a start',
    { endTime: 1080 },
    ({ setStart }) => setStart({ date: '2027-03-10', time: 540 }),
    [540, '2027-03-10', 1080],
  ],
  ['there and back', { endTime: 1080 }, ({ setWhole }) => [true, false].forEach(setWhole), [-1, '2027-03-10', 1080]],
  ['as a whole day', { endTime: 1080 }, ({ setWhole }) => setWhole(true), [-1, '2027-03-10', -1]],
] as [string, object, (editing: ReturnType<typeof useScheduleRules>) => unknown, unknown[]][])(
  'a date of which one end alone has a time keeps it: %s',
  async (_name, times, edit, expected) => {
    setZone('Asia/Shanghai')
    const memo = await team.call('周敏', newMemo, { vars: { startDate: '2027-03-10' } })
    const { contentLinks } = await team.call('周敏', getEventContentLinks, { object: memo })
    const idCode = contentLinks[0]!.content!.idCode!
    const days = { idCode, startDate: '2027-03-10', endDate: '2027-03-10', startTime: -1, endTime: -1 }
    await team.call('周敏', setScheduleContent, { object: { idCode }, vars: { ...days, ...times } })
    actAs(team, '周敏')
    const editing = useScheduleRules(idCode)
    await expect.poll(() => editing.status.value).toBe('noMore')
    expect(editing.isWhole.value).toBe(false)
    edit(editing)
    await editing.save()
    const { startTime, endDate, endTime } = await team.call('周敏', getScheduleContent, { object: { idCode } })
    expect([startTime, endDate, endTime]).toEqual(expected)
  },
)

test.each(['America/Los_Angeles', 'Asia/Kolkata', 'Asia/Shanghai', 'Pacific/Auckland'])(
  'in %s a date keeps its day when it gets a time, and comes again on the weekday that was chosen',
  async zone => {
    setZone(zone)
    const memo = await team.call('周敏', newMemo, { vars: { startDate: '2027-03-10' } })
    const { contentLinks } = await team.call('周敏', getEventContentLinks, { object: memo })
    const { idCode } = contentLinks[0]!.content!
    actAs(team, '周敏')
    const open = async () => {
      const editing = useScheduleRules(idCode!)
      await expect.poll(() => editing.status.value).toBe('noMore')
      return editing
    }
    const { rules, setWhole, setRepeat, save } = await open()
    setWhole(false)
    setRepeat(2)
    expect(rules).toMatchObject({ startDate: '2027-03-10', startTime: 540, repeatDayList: [3] })
    await save()
    expect((await open()).rules).toMatchObject({ startDate: '2027-03-10', startTime: 540, repeatDayList: [3] })

    const days = await Promise.all(
      ['2027-03-16', '2027-03-17', '2027-03-18'].map(async day => {
        const vars = { beginDate: dayjs(day).toISOString(), endDate: dayjs(day).add(1, 'day').toISOString() }
        const found = await team.call('周敏', getRepeatSchedules, { vars: { ...vars, ownerIdCode: '' } })
        return found.filter(({ main }) => main!.idCode === memo.idCode).map(one => dayjs(one.startTime).format('HH:mm'))
      }),
    )
    // summer time has begun in Los Angeles by then, and the team's clock knows none
    expect(days).toEqual([[], [zone === 'America/Los_Angeles' ? '10:00' : '09:00'], []])
  },
)
