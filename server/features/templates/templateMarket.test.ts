import { expect, test } from 'vitest'
import type { BffCode } from '@/model/codes'
import { EventClass } from '@/model/eventClasses'
import { getEventContentLinks, queryResult } from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { deleteField, FormClass, queryDefineGroups, setDefineGroup, type FieldsContent } from '@/model/forms'
import { queryAction } from '@/model/menus'
import { deleteTag, queryTeamGroups, setContentTagGroup, TAG_CONTENT, type TagContent } from '@/model/tags'
import * as codes from '@/model/templates'
import { workspaceId } from '../../demo/people'
import { templateId } from '../../demo/templates'
import { startTeam, type Name } from '../../testTeam'

const team = startTeam()
const { call } = team
const studio = { idCode: workspaceId('山岚设计') }
const launch = { idCode: templateId('新品发布') }
const market = async (name: Name, keyword = '') =>
  (await call(name, codes.listMarket, { vars: { offset: 0, limit: 20, keyword } })).templateInfoList

test('a workspace offers a template to all others, whose administrators take it over as their own', async () => {
  await expect(call('李晓明', codes.submitTemplate, { object: launch })).rejects.toThrow()
  await call('周敏', codes.submitTemplate, { object: launch })
  const [found] = await market('林可欣', '新品')
  expect(found).toMatchObject({ title: '新品发布', tenant: { name: '山岚设计' } })

  const _tenant = { idCode: workspaceId('人力资源') }
  const vars = { templateInfoPlatform: found!, _tenant }
  await expect(call('何佳怡', codes.copyFromMarket, { vars })).rejects.toThrow()
  await call('林可欣', codes.copyFromMarket, { vars })
  const { templateInfoList } = await call('何佳怡', codes.getMyTemplateList, {
    tenant: _tenant,
    vars: { offset: 0, limit: 20, keyword: '' },
  })
  const links = async (name: Name, { publishVersion }: codes.TemplateInfo) =>
    (await call(name, getEventContentLinks, { object: publishVersion! })).contentLinks.map(({ title }) => title)
  expect(await links('何佳怡', templateInfoList[0]!)).toEqual(['任务', '当天确认'])

  await call('周敏', codes.unpublishTemplate, { tenant: studio, object: launch })
  expect(await market('林可欣', '新品')).toEqual([])
  // what is published again is for one's own people
  await call('周敏', codes.publishTemplate, { object: launch })
  expect(await market('林可欣', '新品')).toEqual([])
})

test('the description of a template, with its documents, is for all to whom it is offered', async () => {
  team.server.db.run('UPDATE templateInfos SET tenant = ?', workspaceId('采购与供应'))
  const read = () => call('何佳怡', queryResult, { vars: launch })
  await expect(read()).rejects.toThrow('没有权限')
  team.server.db.run('UPDATE templateInfos SET submitState = 1')
  expect(await read()).toMatchObject([{ attachments: [] }])
})

test('a template that was taken over has forms and tags of its own', async () => {
  const editing = await call('周敏', codes.getEditingVersion, { object: launch })
  const add = async (kind: string) => {
    const tools = await call('周敏', queryAction, { object: editing, group: 'cmd.content', tag: EventClass.Event })
    const { functionCode } = tools.find(({ clientOptions }) => clientOptions?.contentClassCode === kind)!
    return (await call('周敏', functionCode as BffCode<unknown, ContentLink>, { object: editing })).content!
  }
  const form = (await call('周敏', queryDefineGroups, { vars: studio })).find(({ title }) => title === '门店验收')!
  const stages = (await call('周敏', queryTeamGroups, { vars: studio })).find(({ title }) => title === '阶段')!
  await call('周敏', setDefineGroup, { object: { ...(await add(FormClass.Content)), defineGroup: form } })
  await call('周敏', setContentTagGroup, { object: { ...(await add(TAG_CONTENT)), tagGroup: stages } })
  await call('周敏', codes.publishTemplate, { object: launch })
  await call('周敏', codes.submitTemplate, { object: launch })

  const _tenant = { idCode: workspaceId('人力资源') }
  const take = async () => {
    const [offered] = await market('林可欣', '新品')
    return call('林可欣', codes.copyFromMarket, { vars: { templateInfoPlatform: offered!, _tenant } })
  }
  const held = async (version: object) => {
    const { contentLinks } = await call('林可欣', getEventContentLinks, { object: version })
    const contents = contentLinks.map(({ content }) => content as Partial<FieldsContent & TagContent>)
    const { defineGroup } = contents.find(content => content.defineGroup)!
    const { tagGroup } = contents.find(content => content.tagGroup)!
    return { defineGroup: defineGroup!, tagGroup: tagGroup! }
  }
  const { publishVersion } = (await take()) as codes.TemplateInfo
  const own = await held(publishVersion!)
  expect(own.defineGroup.idCode).not.toBe(form.idCode)
  expect(own.defineGroup.defineFields!.map(({ key }) => key)).toEqual(form.defineFields!.map(({ key }) => key))
  await call('周敏', deleteField, { vars: { object: form.defineFields![0]! } } as never)
  await call('周敏', deleteTag, { vars: { object: stages.tags[0]! } } as never)
  expect(await held(publishVersion!)).toEqual(own)
  expect(own.tagGroup).toMatchObject({
    title: '阶段',
    owner: _tenant,
    tags: stages.tags.map(({ title }) => ({ title })),
  })

  // one that was taken over before that was so
  const { db } = team.server
  const shared = own.defineGroup.idCode
  db.run('UPDATE contentLinks SET data = replace(data, ?1, ?2) WHERE instr(data, ?1)', shared, form.idCode)
  db.run("DELETE FROM upgrades WHERE name LIKE 'forms and tags%'")
  await team.restart()
  expect((await held(publishVersion!)).defineGroup).toMatchObject({ title: form.title })
  expect([form.idCode, shared]).not.toContain((await held(publishVersion!)).defineGroup.idCode)

  // a new version of one's own goes on with them
  const [info] = (
    await call('林可欣', codes.listTemplates, { tenant: _tenant, vars: { offset: 0, limit: 20, keyword: '新品' } })
  ).templateInfoList
  const before = await held(publishVersion!)
  expect(await held(await call('林可欣', codes.getEditingVersion, { object: info! }))).toEqual(before)
})
