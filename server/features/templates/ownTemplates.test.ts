import { expect, test } from 'vitest'
import { GroupSovf } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import { newEvent } from '@/model/eventCodes'
import { queryAction } from '@/model/menus'
import { applyDefaultTemplate } from '@/model/subEvents'
import { queryOwnTemplates, queryTemplateTree, saveTemplate } from '@/model/templates'
import { demoId } from '../../demo/ids'
import { workspaceId } from '../../demo/people'
import { startTeam } from '../../testTeam'

const team = startTeam()
const { call } = team

test('the chosen tasks of an event become a template that only its maker finds and applies', async () => {
  const event = { idCode: demoId(EventClass.Event, '客户服务手册 2.0') }
  const { title, treeNodes } = await call('王雨桐', queryTemplateTree, { vars: event })
  const [list] = treeNodes
  const chosen = list!.children.slice(0, 2)
  const vars = {
    title,
    event,
    object: {},
    linkIdCodes: [list!.id],
    subItemIdCodes: chosen.map(({ id }) => id),
    subItemEventIdCodes: [],
  }
  const films = JSON.stringify([{ idCode: 'film', src: 'https://vantrel.example/film.mp4' }])
  const linksOf = (idCode: string) =>
    team.server.db.get<{ links: string }>("SELECT more -> 'links' AS links FROM events WHERE idCode = ?", idCode)!.links
  team.server.db.run(
    "UPDATE events SET more = json_set(more, '$.links', json(?)) WHERE idCode = ?",
    films,
    event.idCode,
  )
  await call('王雨桐', saveTemplate, { vars })
  await expect(call('孙浩然', saveTemplate, { vars })).rejects.toThrow('没有权限')
  const [template] = await call('王雨桐', queryOwnTemplates, { vars: {} })
  expect([template!.title, linksOf(template!.idCode)]).toEqual([title, films])
  const menu = { object: template!, group: GroupSovf.menu, tag: EventClass.Event }
  const offered = (await call('王雨桐', queryAction, menu)).map(({ name }) => name)
  // nobody works on it
  expect(offered).toContain('编辑内容')
  expect(offered.filter(name => ['完成', '邀请成员', '邀请码', '添加日程', '发起签约'].includes(name!))).toEqual([])
  expect(await call('周敏', queryOwnTemplates, { vars: {} })).toEqual([])

  const fill = async (name: '王雨桐' | '周敏') => {
    const object = await call(name, newEvent, { vars: { _tenant: { idCode: workspaceId('客户成功部') } } })
    await call(name, applyDefaultTemplate, { vars: { object, template: template! } })
    return (await call(name, queryTemplateTree, { vars: object })).treeNodes
  }
  await expect(fill('周敏')).rejects.toThrow('模版不存在')
  const titles = (nodes: typeof treeNodes) => nodes.map(node => node.children.map(child => child.title))
  expect(titles(await fill('王雨桐'))).toEqual([chosen.map(child => child.title)])
})
