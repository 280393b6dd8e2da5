import { expect, test } from 'vitest'
import { EventClass } from '../../src/model/eventClasses'
import { getMyQuota, getProjectFiles } from '../../src/model/quota'
import { demoId } from '../demo/ids'
import { startTeam } from '../testTeam'

const { call } = startTeam()
const object = { idCode: demoId(EventClass.Event, '秋季新品发布会') }

test('a project shows the files of everything in it, found by a part of their names', async () => {
  const { attachments } = await call('周敏', getProjectFiles, { object, vars: { offset: 0 } })
  expect(new Set(attachments.map(({ bizObject }) => bizObject!.title)).size).toBeGreaterThan(1)
  const [{ filename = '' } = {}] = attachments
  const found = await call('周敏', getProjectFiles, { object, vars: { keyword: filename.slice(1, 4), offset: 0 } })
  expect(found.attachments.map(file => file.filename)).toContain(filename)
  const none = await call('周敏', getProjectFiles, { object, vars: { keyword: "'%", offset: 0 } })
  expect(none.attachments).toEqual([])
})

test("a user's space holds what lies in his projects", async () => {
  const { total, rest, items } = await call('周敏', getMyQuota)
  expect(items.map(({ title }) => title)).toContain('秋季新品发布会')
  expect(total - rest).toBe(items.reduce((sum, { used }) => sum + used, 0))
})
