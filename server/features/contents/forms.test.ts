import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import { bff } from '@/model/codes'
import { EventClass } from '@/model/eventClasses'
import { applyTemplateInfo, getEventAuth, getEventContentLinks, newEvent, newTemplate } from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import * as codes from '@/model/forms'
import { FormClass, type FieldsContent } from '@/model/forms'
import { copyEvents, moveEvents } from '@/model/moving'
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

  // in another workspace it goes on with a form of its own
  const target = await call('李晓明', newEvent, { vars: { _tenant: { idCode: workspaceId('客户成功部') } } })
  const before = (await contentIn('李晓明', event)).defineGroup!
  expect(await call('李晓明', moveEvents, { target, moveList: [event] })).toEqual({})
  for (const field of before.defineFields!) await call('周敏', codes.deleteField, { vars: { object: field } })
  const { defineGroup, fieldsInfo } = await contentIn('李晓明', event)
  expect(defineGroup!.defineFields!.map(({ name }) => name)).toEqual(before.defineFields!.map(({ name }) => name))
  expect(fieldsInfo!.form).toEqual({ name: '张', city: ['苏州'] })
})

test.each([
  [
    'a template is applied',
    (object: { idCode: string }) =>
      call('李晓明', applyTemplateInfo, { vars: { object, templateInfo: { idCode: templateId('招聘流程') } } }),
  ],
  [
    'a project is copied',
    (target: { idCode: string }) =>
      call('李晓明', copyEvents, { target, copyList: [{ idCode: demoId(EventClass.Event, '城南门店翻新') }] }),
  ],
] as const)('where %s in another workspace, the form goes on as it was', async (_what, bring) => {
  const target = await call('李晓明', newEvent, { vars: { _tenant: { idCode: workspaceId('客户成功部') } } })
  await bring(target)
  // as often as that is done, it has one form there
  await bring(target)
  const forms = "SELECT 1 FROM forms WHERE owner = ? AND title IN ('候选人信息', '门店验收')"
  expect(team.server.db.all(forms, workspaceId('客户成功部'))).toHaveLength(1)
  const holder = team.server.db.get<{ event: string }>(
    'SELECT event FROM contentLinks JOIN events ON events.idCode = event WHERE kind = ? AND ? IN (event, root)',
    FormClass.Content,
    target.idCode,
  )!
  const names = async () =>
    (await contentIn('李晓明', { idCode: holder.event })).defineGroup!.defineFields!.map(({ name }) => name)
  const before = await names()
  for (const { idCode } of team.server.db.all<{ idCode: string }>(
    'SELECT formFields.idCode FROM formFields JOIN forms ON forms.idCode = form WHERE owner = ?',
    workspaceId('山岚设计'),
  ))
    await call('周敏', codes.deleteField, { vars: { object: { idCode } } })
  expect(await names()).toEqual(before)
})

test('a form that projects of another workspace share since they were copied becomes their own', async () => {
  const object = { idCode: demoId(EventClass.Event, '城南门店翻新') }
  team.server.db.run(
    'UPDATE events SET tenant = ?1 WHERE ?2 IN (idCode, root)',
    workspaceId('客户成功部'),
    object.idCode,
  )
  const before = (await contentIn('李晓明', object)).defineGroup!
  team.server.db.run('DELETE FROM upgrades')
  await team.restart()
  const { defineGroup } = await contentIn('李晓明', object)
  expect([defineGroup!.title, defineGroup!.idCode === before.idCode]).toEqual([before.title, false])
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

/** A form's web page, as somebody opens it or sends what he typed there. */
async function webPage(name: Name, object: object, posted?: Record<string, string>) {
  const address = new URL('/kelbo-webdesktop/', team.url)
  address.searchParams.set('body', JSON.stringify({ object, token: team.tokenOf(name) }))
  const body = posted && new URLSearchParams(posted)
  return (await fetch(address, { method: body ? 'POST' : 'GET', body })).text()
}
const formIn = async (title: string) => {
  const { event } = team.server.db.get<{ event: string }>('SELECT event FROM contentLinks WHERE title = ?', title)!
  const info = async () => (await contentIn('李晓明', { idCode: event })).fieldsInfo!
  return { event, object: { idCode: (await contentIn('李晓明', { idCode: event })).idCode }, info }
}

test('the web page of a form that is filled in many times takes a row from whoever may fill it in', async () => {
  const { event, object, info } = await formIn('客户回访')
  const open = (name: Name, posted?: Record<string, string>) => webPage(name, object, posted)
  const before = (await info()).rows!.length
  const sent = { ' step': 'add', ' id': 'a', client: '云上茶馆', mood: '满意' }
  for (const times of [1, 2])
    expect([times, await open('李晓明', sent)]).toEqual([times, expect.stringContaining('云上茶馆')])
  expect((await info()).rows!.slice(before)).toEqual([{ client: '云上茶馆', day: '', mood: '满意', next: [] }])

  expect(await open('李晓明', { ' step': 'add', ' id': 'b', client: ' ' })).toContain('请先填写内容')
  setMember(team.server, event, personId('孙浩然'), { observer: 1 })
  expect(await open('孙浩然')).not.toMatch(/添加|修改/)
  expect(await open('孙浩然', { ...sent, ' id': 'c' })).toContain('没有权限')
  expect((await info()).rows).toHaveLength(before + 1)
})

test('a row that was mistyped is corrected or deleted, unless somebody else was quicker', async () => {
  const { object, info } = await formIn('客户回访')
  const [first, second, third] = (await info()).rows!
  const send = (step: string, was: unknown, more = {}) =>
    webPage('李晓明', object, { ' step': step, ' id': randomUUID(), ' was': JSON.stringify(was), ...more })
  const typed = { client: '青禾书局', mood: '满意' }
  const corrected = { client: '青禾书局', day: '', mood: '满意', next: [] }
  const asShown = { ' step': 'edit', ' was': JSON.stringify(first) }
  expect(await webPage('李晓明', object, asShown)).toContain('value="青禾书店"')
  expect(await send('edit', first, typed)).toContain('value="青禾书局"')
  expect(await send('ask', second)).toContain('确定要删除这一行吗？')
  expect((await info()).rows).toEqual([first, second, third])

  await send('remove', second)
  // the first time nobody heard of it
  for (let times = 0; times < 2; times++) expect(await send('save', first, typed)).not.toContain('refused"')
  expect((await info()).rows).toEqual([corrected, third])
  for (const step of ['save', 'remove'])
    expect(await send(step, second, { client: '北岸' })).toContain('这一行已被他人修改或删除')
  expect((await info()).rows).toEqual([corrected, third])
})

test('a form that is drawn on the web page is filled in there, also by two people at once', async () => {
  const { object, info } = await formIn('展位布置图')
  const send = (name: Name, size: string, was = {}) =>
    webPage(name, object, { ' step': 'save', ' id': randomUUID(), ' was': JSON.stringify(was), size })
  expect(await send('周敏', '3 × 6')).toContain('已保存')
  expect((await info()).form).toEqual({ size: '3 × 6' })
  const told = await send('李晓明', '4 × 6')
  expect(told).toContain('展位尺寸已被他人改为“3 × 6”')
  const [, known] = told.match(/name=" was" value="([^"]*)"/)!
  await send('李晓明', '4 × 6', JSON.parse(known!.replaceAll('&quot;', '"')) as object)
  expect((await info()).form).toEqual({ size: '4 × 6' })

  // what stood there when it became a number hinders nobody
  team.server.db.run("UPDATE formFields SET type = 'number' WHERE key = 'size'")
  expect(await send('周敏', '4 × 6', { size: '4 × 6' })).toContain('已保存')
  expect(await send('周敏', '12O', { size: '4 × 6' })).toContain('展位尺寸：请输入数字')
  await send('周敏', '1,950.5', { size: '4 × 6' })
  expect((await info()).form).toEqual({ size: '1950.5' })
})
