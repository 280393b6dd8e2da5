import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { addEventMembers } from '@/model/members'
import { pullTopic } from '@/model/messages'
import { copyEvents, getProjectTree, moveEvents, type SubEventContent } from '@/model/moving'
import { addSubEvent, setSubEventTemplate } from '@/model/subEvents'
import { addTemplate, deleteTemplate, publishTemplate, setTemplate } from '@/model/templates'
import { demoId } from '../../demo/ids'
import { personId, workspaceId } from '../../demo/people'
import { addTasks } from '../../demo/projects'
import { templateId } from '../../demo/templates'
import { startTeam } from '../../testTeam'
import { eventRow } from '../events/access'

const team = startTeam()
const { call } = team
const templateInfo = { idCode: templateId('满意度看板') }
const vars = { _tenant: { idCode: workspaceId('客户成功部') } }
const flagsOf = async (object: object) =>
  (await call('李晓明', codes.getEventTemplateAuth, { object }))._templateSettings

test('a template adds to a project that people work in, and changes nothing there', async () => {
  const plan = { idCode: demoId(EventClass.Event, '老客户回访计划') }
  const before = await call('李晓明', codes.getEventSelf, { object: plan })
  await call('李晓明', codes.applyTemplateInfo, { vars: { object: plan, templateInfo } })
  const after = await call('李晓明', codes.getEventSelf, { object: plan })
  const written = ({ title, content, iconImageUrl }: typeof after) => [title, content?.text, iconImageUrl]
  expect(written(after)).toEqual(written(before))
})

type Begin = (project: { idCode: string }) => Promise<unknown>
const links = [{ idCode: 'link', src: 'https://vantrel.example' }]
test.each<[string, Begin, isForWeb?: boolean]>([
  ['nothing', async () => {}, true],
  ['a text', object => call('李晓明', codes.saveEventContent, { object, vars: { content: { text: '月底前' } } })],
  ['a link', object => call('李晓明', codes.saveEventContent, { object, vars: { content: { links } } })],
  ['a result', object => call('李晓明', codes.addResult, { object, vars: { title: '成果' } })],
  ['a room', object => call('李晓明', pullTopic, { object })],
  [
    'a colleague',
    object => call('李晓明', addEventMembers, { object, vars: { members: [{ user: { idCode: personId('周敏') } }] } }),
  ],
])('a template for the web finds a project with %s', async (_what, begin, isForWeb = false) => {
  const project = await call('李晓明', codes.newEvent, { vars })
  await begin(project)
  await call('李晓明', codes.applyTemplateInfo, { vars: { object: project, templateInfo } })
  expect(!!(await flagsOf(project))?.showWebViewOnMobile).toBe(isForWeb)
})

test('what a template made a web page is in the app like the others once it stands among them', async () => {
  const [page, target] = [
    await call('李晓明', codes.newEvent, { vars }),
    await call('李晓明', codes.newEvent, { vars }),
  ]
  await call('李晓明', codes.applyTemplateInfo, { vars: { object: page, templateInfo } })
  await call('李晓明', copyEvents, { target, copyList: [page] })
  await call('李晓明', moveEvents, { target, moveList: [page] })
  const { children } = await call('李晓明', getProjectTree, { object: target })
  expect(await Promise.all(children!.map(flagsOf))).toEqual([{}, {}])
})

test('of a template that is deleted while it is applied nothing comes, rather than a part', async () => {
  const { server } = team
  const store = { idCode: templateId('门店开业') }
  const items = Array.from({ length: 1500 }, (_, n) => ({ title: `${n}` }))
  addTasks(server, eventRow(server, demoId(EventClass.Template, '门店开业'))!, '清单', items)
  const object = await call('李晓明', codes.newEvent, { vars })
  const applied = call('李晓明', codes.applyTemplateInfo, { vars: { object, templateInfo: store } })
  const refused = expect(applied).rejects.toThrow('模版不存在')
  await expect.poll(() => server.db.get("SELECT 1 FROM events WHERE creator = ''"), { interval: 1 }).toBeTruthy()
  await call('周敏', deleteTemplate, { object: store })
  await refused
  expect((await call('李晓明', codes.getEventContentLinks, { object })).contentLinks).toEqual([])
})

test('a task that begins as its list’s template says stays in the app', async () => {
  const plan = { idCode: demoId(EventClass.Event, '老客户回访计划') }
  const chosen = { object: plan, defaultTemplateInfo: templateInfo, defaultTemplate: {} }
  await call('李晓明', setSubEventTemplate, { vars: chosen })
  const { content } = (await call('李晓明', addSubEvent, { object: plan })) as ContentLink<SubEventContent>
  expect([content!.event!.title, await flagsOf(content!.event!)]).toEqual(['满意度看板', {}])
})

test('what begins as a template says goes on so in projects that are made from it', async () => {
  const tenant = { idCode: workspaceId('山岚设计') }
  const beginning = { idCode: templateId('门店开业') }
  const plan = await call('周敏', codes.newEvent, { vars: { _tenant: tenant } })
  const vars = { object: plan, defaultTemplateInfo: beginning, defaultTemplate: {} }
  await call('周敏', setSubEventTemplate, { vars })
  const info = await call('周敏', addTemplate, { tenant, vars: { event: plan } })
  await call('周敏', setTemplate, { vars: { idCode: info.idCode, title: '选址' } })
  await call('周敏', publishTemplate, { object: info })
  const object = await call('周敏', codes.newEvent, { vars: { _tenant: tenant } })
  await call('周敏', codes.applyTemplateInfo, { vars: { object, templateInfo: info } })
  const { content } = (await call('周敏', addSubEvent, { object })) as ContentLink<SubEventContent>
  expect(content!.event!.title).toBe('门店开业')
})

test('a project of several people that a template made a web page comes back into the app', async () => {
  const { db } = team.server
  const flag = `UPDATE events SET more = json_set(more, '$.templateSettings', json('{"showWebViewOnMobile":true}')) WHERE idCode = ?`
  const plan = { idCode: demoId(EventClass.Event, '老客户回访计划') }
  const alone = await call('李晓明', codes.newEvent, { vars })
  for (const { idCode } of [plan, alone]) db.run(flag, idCode)
  db.run('DELETE FROM upgrades')
  await team.restart()
  expect([await flagsOf(plan), await flagsOf(alone)]).toEqual([{}, { showWebViewOnMobile: true }])
  const templates = `SELECT count(*) AS count FROM events WHERE json_extract(more, '$.templateSettings.showWebViewOnMobile')`
  expect(team.server.db.get(templates)).toEqual({ count: 2 })
})
