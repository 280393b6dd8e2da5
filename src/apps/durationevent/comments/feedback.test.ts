// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { addProblem } from '@/model/feedback'
import { actAs } from '@/services/testing'
import { startTeam } from '../../../../server/testTeam'
import { showAddProblem } from './feedback'

vi.mock('@/services/dialogs', async original => ({
  ...(await original<object>()),
  answerOf: () => Promise.reject(),
}))
const team = startTeam()

test('who gives up a note leaves nothing behind, but for one that somebody else has begun', async () => {
  actAs(team, '周敏')
  const feedback = await team.call('周敏', addProblem, { vars: { object: {} } })
  await expect(showAddProblem({ vars: { feedback } })).rejects.toBeUndefined()
  await expect(showAddProblem()).rejects.toBeUndefined()
  const left = () => team.server.db.all<{ idCode: string }>('SELECT idCode FROM feedbacks')
  await expect.poll(left).toEqual([{ idCode: feedback.idCode }])
})
