import { expect, test } from 'vitest'
import { createContract } from '@/model/contracts'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as events from '@/model/eventCodes'
import { queryMeetings } from '@/model/meetings'
import { acceptSchedule, ScheduleClass } from '@/model/schedules'
import { demoId } from '../../demo/ids'
import { startTeam } from '../../testTeam'

const { call } = startTeam()

test('a list of meetings tells who takes part, and which hold more than their time', async () => {
  const object = { idCode: demoId(EventClass.Event, '年度供应商评审') }
  const { contentLinks } = await call('周敏', events.getEventContentLinks, { object })
  const list = contentLinks.find(({ contentClassCode }) => contentClassCode === ContentClass.MeetingList)!.content!
  const meetings = async () =>
    (await call('周敏', queryMeetings, { vars: { idCode: list.idCode } }))[0]!.items.map(({ event }) => event!)
  const taking = async () =>
    (await meetings()).map(({ auxes }) => auxes!.map(aux => aux.classCodes!.includes(ScheduleClass.Schedule)))

  expect(await taking()).toEqual([[true, true, true, true], [true, true, false], [true]])
  const [, review] = await meetings()
  await call('周敏', acceptSchedule, { object: { idCode: review!.idCode } })
  expect((await taking())[1]).toEqual([true, true, true])

  expect(review!.classCodes).not.toContain(EventClass.Detailed)
  await call('周敏', events.addResult, { object: { idCode: review!.idCode }, vars: { title: '纪要' } })
  expect((await meetings())[1]!.classCodes).toContain(EventClass.Detailed)
})

test('a snapshot says when its meetings were and who took part', async () => {
  const object = { idCode: demoId(EventClass.Event, '年度供应商评审') }
  const listIn = async (event: { idCode: string }) =>
    (await call('陈思远', events.getEventContentLinks, { object: event })).contentLinks.find(
      ({ contentClassCode }) => contentClassCode === ContentClass.MeetingList,
    )!.content!
  const vars = { idCode: (await listIn(object)).idCode }
  const meetings = (await call('陈思远', queryMeetings, { vars }))[0]!.items
  const snapshot = await call('陈思远', createContract, { object, vars: {} })
  const { data } = (await listIn(snapshot)) as unknown as { data: { items: typeof meetings } }
  const told = (items: typeof meetings) => items.map(({ event }) => [event!.startTime, event!.auxes])
  expect(told(data.items)).toEqual(told(meetings))
})
