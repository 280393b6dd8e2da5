// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { getEventContentLinks } from '@/model/eventCodes'
import { getScheduleContent, setScheduleContent } from '@/model/schedules'
import { actAs } from '@/services/testing'
import { demoId } from '../../../../server/demo/ids'
import { startTeam } from '../../../../server/testTeam'
import { useScheduleRules } from './useScheduleRules'

const team = startTeam()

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
  const { rules, state, save } = useScheduleRules(object.idCode!)
  await expect.poll(() => state.value).toBe('loaded')
  await move('2027-01-15')
  Object.assign(rules, { remind: true, remindInterval: -15 })
  await save()
  expect(await stored()).toMatchObject({ startDate: '2027-01-04', endDate: '2027-01-15' })
})
