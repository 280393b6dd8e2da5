import { expect, test } from 'vitest'
import { ContentClass } from '@/model/eventClasses'
import { bff } from '@/model/codes'
import { getEventContentLinks, newEvent, newTemplate } from '@/model/eventCodes'
import { getScheduleContent, setScheduleContent } from '@/model/schedules'
import { applyDefaultTemplate } from '@/model/subEvents'
import { workspaceId } from '../../demo/people'
import { startTeam } from '../../testTeam'

const { call } = startTeam()

test('a template says how many days a date takes, and the first start sets its end', async () => {
  const vars = { _tenant: { idCode: workspaceId('山岚设计') } }
  const template = await call('周敏', newTemplate, { vars })
  await call('周敏', bff('kelbo.base.settings.bff.content.addScheduleContent'), { object: template })
  const contentOf = async (object: { idCode: string }) => {
    const { contentLinks } = await call('周敏', getEventContentLinks, { object })
    return contentLinks.find(link => link.contentClassCode === ContentClass.Schedule)!.content!
  }
  const read = (object: object) => call('周敏', getScheduleContent, { object })
  const set = (object: object, fields: object) => call('周敏', setScheduleContent, { object, vars: fields } as never)
  const planned = await contentOf(template)
  await set(planned, { duration: 3 })
  for (const duration of [1e9, -3]) await expect(set(planned, { duration })).rejects.toThrow('请输入正确的天数')
  expect(await read(planned)).toMatchObject({ setting: true, duration: 3 })

  const event = await call('周敏', newEvent, { vars })
  await call('周敏', applyDefaultTemplate, { vars: { object: event, template } })
  const date = await contentOf(event)
  expect(await read(date)).not.toHaveProperty('duration')
  await set(date, { startDate: '2027-01-08', startTime: 540 })
  expect(await read(date)).toMatchObject({ setting: false, startDate: '2027-01-08', endDate: '2027-01-10' })
  await set(date, { startDate: '2027-01-09', startTime: 540 })
  expect((await read(date)).endDate).toBe('')
})
