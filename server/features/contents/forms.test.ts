import { expect, test } from 'vitest'
import { bff } from '@/model/codes'
import { EventClass } from '@/model/eventClasses'
import { applyTemplateInfo, getEventAuth, getEventContentLinks, newEvent, newTemplate } from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import * as codes from '@/model/forms'
import { FormClass, type FieldsContent } from '@/model/forms'
import { getEditingVersion } from '@/model/templates'
import { demoId } from '../../demo/ids'
import { personId, workspaceId } from '../../demo/people'
import { templateId } from '../../demo/templates'
import { startTeam, type Name } from '../../testTeam'
import { setMember } from '../events/write'

const team = startTeam()
const { call } = team
const tenant = { idCode: workspaceId('山岚设计') }
const formId = (title: string) => ({ idCode: demoId(FormClass.Group, title) })
const addContent = bff<void, ContentLink>('kelbo.base.settings.bff.content.addFieldsContent')
const contentIn = async (name: Name, event: object) =>
  (await call(name, getEventContentLinks, { object: event })).contentLinks.find(
    ({ contentClassCode }) => contentClassCode === FormClass.Content,
  )!.content as FieldsContent

test('a template takes a form of its workspace, and its members fill it in where the template is applied', async () => {
  const template = { idCode: templateId('新品发布') }
  const version = await call('周敏', getEditingVersion, { object: template })
  const tools = async (object: object) =>
    (await call('周敏', getEventAuth, { object }))._settings!['cmd.content']!.map(({ name }) => name)
  expect(await tools(version)).toContain('表单')
  expect(await tools({ idCode: demoId(EventClass.Event, '城南门店翻新') })).not.toContain('表单')
  // that workspace has no form
  const own = await call('周敏', newTemplate, { vars: { _tenant: { idCode: workspaceId('采购与供应') } } })
  expect(await tools(own)).not.toContain('表单')

  const { content } = await call('周敏', addContent, { object: version })
  const bind = (title: string) =>
    call('周敏', codes.setDefineGroup, { object: { idCode: content!.idCode, defineGroup: formId(title) } })
  await expect(bind('客户回访')).rejects.toThrow('表单不存在')
  await bind('门店验收')
  expect((await contentIn('周敏', version)).defineGroup!.defineFields).toHaveLength(5)

  const event = await call('李晓明', newEvent, { vars: { _tenant: tenant } })
  await call('李晓明', applyTemplateInfo, { vars: { object: event, templateInfo: { idCode: templateId('招聘流程') } } })
  const object = await contentIn('李晓明', event)
  const form = { name: '王', city: ['上海'], other: 'x', start: { no: 'text' } }
  const vars = { object, event, fieldsInfo: { form, rows: [] } }
  await call('李晓明', codes.setFieldsInfo, { vars })
  expect((await contentIn('李晓明', event)).fieldsInfo!.form).toEqual({ name: '王', city: ['上海'] })
  await expect(call('何佳怡', codes.setFieldsInfo, { vars })).rejects.toThrow('没有权限')

  // his page still shows 上海, and he changes the name alone
  const _base = { form: { name: '王', city: ['上海'] }, rows: [] }
  const fill = (form: codes.FormValues, more = {}) =>
    call('李晓明', codes.setFieldsInfo, { vars: { object, event, fieldsInfo: { form, rows: [] }, ...more } })
  await fill({ name: '王', city: ['苏州'] })
  await fill({ name: '张', city: ['上海'] }, { _base })
  expect((await contentIn('李晓明', event)).fieldsInfo!.form).toEqual({ name: '张', city: ['苏州'] })
})

test('fields are changed by the creator of the form and by administrators alone', async () => {
  const defineGroup = formId('客户回访')
  const fields = async () => (await call('何佳怡', codes.queryDefineGroup, { vars: defineGroup }))[0]!.defineFields!
  const add = (name: Name) => call(name, codes.addField, { vars: { object: { name: '备注', defineGroup } } })
  const blank = { vars: { object: { name: ' ', defineGroup } } }
  await expect(call('李晓明', codes.addField, blank)).rejects.toThrow('请输入数据项名称')
  await expect(add('何佳怡')).rejects.toThrow('只有表单的创建人和管理员')
  await add('李晓明')
  const { idCode, key } = (await fields()).at(-1)!
  await call('李晓明', codes.updateField, { vars: { object: { idCode, type: 'number' } } })
  await call('李晓明', codes.updateField, { vars: { object: { idCode, name: '次数' } } })
  expect((await fields()).at(-1)).toMatchObject({ name: '次数', type: 'number', key })
  await call('李晓明', codes.deleteField, { vars: { object: { idCode } } })
  expect(await fields()).toHaveLength(4)
  expect(await call('孙浩然', codes.queryDefineGroup, { vars: defineGroup })).toEqual([])
})

test('the web page of a form that is filled in many times takes a row from whoever may fill it in', async () => {
  const { db } = team.server
  const { event } = db.get<{ event: string }>("SELECT event FROM contentLinks WHERE title = '客户回访'")!
  const object = await contentIn('李晓明', { idCode: event })
  const rows = async () => (await contentIn('李晓明', { idCode: event })).fieldsInfo!.rows!
  const before = (await rows()).length
  const address = new URL('/kelbo-webdesktop/', team.url)
  const open = async (name: Name, posted?: Record<string, string>) => {
    address.searchParams.set('body', JSON.stringify({ object: { idCode: object.idCode }, token: team.tokenOf(name) }))
    const body = posted && new URLSearchParams(posted)
    return (await fetch(address, { method: body ? 'POST' : 'GET', body })).text()
  }
  const sent = { ' id': 'a', client: '云上茶馆', mood: '满意' }
  for (const times of [1, 2])
    expect([times, await open('李晓明', sent)]).toEqual([times, expect.stringContaining('云上茶馆')])
  expect((await rows()).slice(before)).toEqual([{ client: '云上茶馆', day: '', mood: '满意', next: [] }])

  expect(await open('李晓明', { ' id': 'b', client: ' ' })).toContain('请先填写内容')
  setMember(team.server, event, personId('孙浩然'), { observer: 1 })
  expect(await open('孙浩然')).not.toContain('添加')
  expect(await open('孙浩然', { ...sent, ' id': 'c' })).toContain('没有权限')
  expect(await rows()).toHaveLength(before + 1)
})
