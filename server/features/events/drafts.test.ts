import { expect, test } from 'vitest'
import * as codes from '@/model/drafts'
import { EventClass } from '@/model/eventClasses'
import { getEventSelf, newDraft, saveEventContent } from '@/model/eventCodes'
import { projectListMine } from '@/model/home'
import { isClass } from '@/model/objects'
import { richOf } from '@/model/richText'
import { workspaceId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const drafts = async (name: Name) => {
  const rows = await call(name, codes.queryDraftDetails, { vars: { idCode: '', from: 0, size: 10 } })
  return rows.map(({ idCode }) => idCode)
}

test('a draft is its writer’s alone, until it becomes a project of a workspace', async () => {
  const object = await call('何佳怡', newDraft, { vars: {} })
  expect(await drafts('何佳怡')).toEqual([object.idCode])
  expect(await drafts('周敏')).not.toContain(object.idCode)
  const become = (name: Name, team: string) =>
    call(name, codes.draftToProject, { object, vars: { _tenant: { idCode: workspaceId(team) } } })
  await expect(become('周敏', '山岚设计')).rejects.toThrow('不存在')
  await expect(become('何佳怡', '采购与供应')).rejects.toThrow('没有加入')
  const content = { text: richOf(`${'墙'.repeat(49)}🎨`, '再进主展区') }
  await call('何佳怡', saveEventContent, { object, vars: { title: '', content } })
  await become('何佳怡', '人力资源')

  const event = await call('何佳怡', getEventSelf, { object })
  expect([EventClass.Project, EventClass.Draft, EventClass.InDraft].map(code => isClass(event, code))).toEqual([
    true,
    false,
    false,
  ])
  expect(event.tenant).toMatchObject({ name: '人力资源' })
  // lists have nothing else to name it by
  expect(event.title).toBe('墙'.repeat(49))
  expect(await drafts('何佳怡')).toEqual([])
  const projects = await call('何佳怡', projectListMine, { vars: { subjectIdCode: '', from: 0, size: 10 } })
  expect(projects[0]!.idCode).toBe(object.idCode)
  await expect(become('何佳怡', '人力资源')).rejects.toThrow('已转换')
})
