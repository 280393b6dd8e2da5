import { expect, test } from 'vitest'
import { GroupSovf } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import {
  addResult,
  applyTemplateInfo,
  getEventContentLinks,
  newEvent,
  newTemplate,
  saveResult,
  setEventTitle,
} from '@/model/eventCodes'
import type { TitleContent } from '@/model/events'
import { queryAction } from '@/model/menus'
import { getProjectTree } from '@/model/moving'
import { getTeamMembers, setLeader, unsetLeader } from '@/model/teams'
import * as codes from '@/model/templates'
import { workspaceId } from '../../demo/people'
import { templateId } from '../../demo/templates'
import { startTeam, type Name } from '../../testTeam'

const team = startTeam()
const { call } = team
const tenant = { idCode: workspaceId('山岚设计') }
const page = { offset: 0, limit: 20, keyword: '' }
const offered = async () =>
  (await call('李晓明', codes.getMyTemplateList, { tenant, vars: page })).templateInfoList.map(({ title }) => title)

test('a template is worked on while its last version is still applied, until it is published, taken down or deleted', async () => {
  const object = { idCode: templateId('门店开业') }
  const version = await call('周敏', codes.getEditingVersion, { object })
  expect(await call('周敏', codes.getEditingVersion, { object })).toEqual(version)
  await call('周敏', setEventTitle, { object: { ...version, title: '门店开业（新）' } })

  const apply = async () => {
    const event = await call('李晓明', newEvent, { vars: { _tenant: tenant } })
    await call('李晓明', applyTemplateInfo, { vars: { object: event, templateInfo: object } })
    const { contentLinks } = await call('李晓明', getEventContentLinks, { object: event })
    return contentLinks.map(({ title }) => title)
  }
  const contents = ['任务', '当天确认']
  expect(await apply()).toEqual(contents)
  await call('周敏', codes.publishTemplate, { object })
  const info = await call('周敏', codes.getTemplate, { object })
  expect(info).toMatchObject({ editingVersion: null, publishVersion: { title: '门店开业（新）' }, state: 1 })
  expect(await apply()).toEqual(contents)
  // the replaced version doesn't become its maker's own
  expect(await call('周敏', codes.queryOwnTemplates, { vars: {} })).toEqual([])
  await expect(call('周敏', setEventTitle, { object: { ...version, title: '直接改' } })).rejects.toThrow('没有权限')

  await call('周敏', codes.unpublishTemplate, { object })
  expect(await offered()).not.toContain('门店开业')
  await expect(apply()).rejects.toThrow('模版不存在')
  await call('周敏', codes.publishTemplate, { object })
  expect(await offered()).toContain('门店开业')
  await call('周敏', codes.deleteTemplate, { object })
  expect(await offered()).not.toContain('门店开业')
})

test('a template that begins with a task of another one has the texts that were prepared there', async () => {
  const edit = (object: { idCode: string }) => call('周敏', codes.getEditingVersion, { object })
  const version = await edit({ idCode: templateId('门店开业') })
  const [task] = (await call('周敏', getProjectTree, { object: version })).children!
  await call('周敏', addResult, { object: task, vars: { title: '要点' } })
  const textsOf = async (object: object) =>
    (await call('周敏', getEventContentLinks, { object })).contentLinks.map(({ content }) => content as TitleContent)
  const [prepared] = await textsOf(task!)
  await call('周敏', saveResult, { vars: { object: { ...prepared, text: '先问消防' } } } as never)
  const made = await edit(await call('周敏', codes.addTemplate, { tenant, vars: { event: task! } }))
  expect((await textsOf(made)).map(({ text }) => text)).toEqual(['先问消防'])
})

test('an administrator takes over for his workspace what he had made for himself', async () => {
  const own = await call('周敏', newTemplate, { vars: { _tenant: tenant } })
  await call('周敏', addResult, { object: own, vars: { title: '要点' } })
  const menu = await call('周敏', queryAction, { object: own, group: GroupSovf.menu, tag: EventClass.Event })
  expect(menu.map(({ name }) => name)).toContain('新建团队模版')
  const entry = await call('周敏', codes.addTemplate, { tenant, vars: { event: own } })
  const object = await call('周敏', codes.getEditingVersion, { object: entry })
  const { contentLinks } = await call('周敏', getEventContentLinks, { object })
  expect(contentLinks.map(({ title }) => title)).toEqual(['要点'])
})

test('a new one is empty, waits, and belongs to administrators', async () => {
  const entry = await call('周敏', codes.addTemplate, { tenant })
  await call('周敏', codes.getEditingVersion, { object: entry })
  await expect(call('周敏', codes.publishTemplate, { object: entry })).rejects.toThrow('标题')
  team.server.db.run("UPDATE templateInfos SET editingVersion = '', creator = 'another' WHERE idCode = ?", entry.idCode)
  const listed = async () => (await call('周敏', codes.listTemplates, { tenant, vars: page })).templateInfoList
  expect((await listed()).map(({ idCode }) => idCode)).not.toContain(entry.idCode)
  await expect(call('周敏', codes.setTemplate, { vars: { idCode: entry.idCode, title: ' ' } })).rejects.toThrow('标题')
  const saved = await call('周敏', codes.setTemplate, { vars: { idCode: entry.idCode, title: '展会' } })
  expect(saved).toMatchObject({ title: '展会', state: 0, attachments: [] })
  await expect(call('周敏', codes.publishTemplate, { object: saved })).rejects.toThrow('请先编辑')
  expect((await call('周敏', codes.listTemplates, { tenant, vars: page })).templateInfoList[0]!.title).toBe('展会')
  expect(await offered()).not.toContain('展会')

  const member: Name = '李晓明'
  const { addTemplate, deleteTemplate, getEditingVersion, getTemplate, listTemplates, publishTemplate } = codes
  for (const code of [addTemplate, deleteTemplate, getEditingVersion, getTemplate, listTemplates, publishTemplate])
    await expect(call(member, code, { tenant, object: saved, vars: page }), code).rejects.toThrow('只有管理员')
})

test('who was an administrator doesn’t go on changing what the workspace publishes next', async () => {
  const object = await call('周敏', codes.addTemplate, { tenant })
  const members = await call('周敏', getTeamMembers, { object: tenant })
  const helper = members.find(({ user }) => user.name === '李晓明')!
  await call('周敏', setLeader, { object: helper })
  const version = await call('李晓明', codes.getEditingVersion, { object })
  const rename = () => call('李晓明', setEventTitle, { object: { ...version, title: '巡店' } })
  await rename()
  await call('周敏', unsetLeader, { object: helper })
  await expect(rename()).rejects.toThrow('没有权限')
})
