import { expect, test } from 'vitest'
import { queryDraftDetails } from '@/model/drafts'
import * as codes from '@/model/eventCodes'
import { conferenceListMine, projectListMine } from '@/model/home'
import { myScheduleList, newMemo } from '@/model/schedules'
import { DAY, dayOf } from '../../days'
import { startTeam } from '../../testTeam'

const team = startTeam()

test.each([
  [codes.newEvent, projectListMine],
  [codes.newConference, conferenceListMine],
  [codes.newDraft, queryDraftDetails],
  [newMemo, myScheduleList],
])('what %s makes to be written stands in no list before it is saved', async (make, list) => {
  const range = { beginDate: dayOf(Date.now()), endDate: dayOf(Date.now() + DAY) }
  const listed = async () =>
    JSON.stringify(await team.call('何佳怡', list, { vars: { idCode: '', from: 0, size: 50, ...range } }))
  const begin = () => team.call('何佳怡', make, { vars: { isUnsaved: true } })
  const [left, object] = [await begin(), await begin()]
  expect(await listed()).not.toContain(object.idCode)
  await team.call('何佳怡', codes.saveEventContent, { object, vars: { title: '年会' } })
  expect(await listed()).toContain(object.idCode)
  expect(await listed()).not.toContain(left.idCode)

  // its maker's phone went off, and he never came back to it
  team.server.db.run('UPDATE events SET createTime = createTime - ?', 2 * DAY)
  await begin()
  await expect(team.call('何佳怡', codes.getEventSelf, { object: left })).rejects.toThrow('不存在')
  expect(await listed()).toContain(object.idCode)
})
