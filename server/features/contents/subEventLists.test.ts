import { expect, test } from 'vitest'
import { GroupSovf } from '@/model/constants'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as events from '@/model/eventCodes'
import { queryAction } from '@/model/menus'
import {
  applyDefaultTemplate,
  getOrInsertSubEventList,
  getSubEventList,
  ONLY_SELF_FILTER,
  setSubEventTemplate,
  UNFINISHED_FILTER,
  type SubEventList,
} from '@/model/subEvents'
import { demoId } from '../../demo/ids'
import { templateId } from '../../demo/templates'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const manual = { idCode: demoId(EventClass.Event, '客户服务手册 2.0') }

async function tasks(name: Name) {
  const { contentLinks } = await call(name, events.getEventContentLinks, { object: manual })
  return contentLinks.find(({ contentClassCode }) => contentClassCode === ContentClass.SubEventList)!.content!
}

test('a filtered list holds what is left to do, or what is the own', async () => {
  const object = await tasks('何佳怡')
  const titles = async (unfinished: boolean, onlySelf: boolean) => {
    const list = await call('何佳怡', getSubEventList, { object, parent: manual, unfinished, onlySelf })
    return list.items.map(({ title }) => title)
  }
  expect(await titles(false, false)).toHaveLength(6)
  expect(await titles(false, true)).toEqual(['退换货流程', '电话与在线话术各 20 条'])
  expect(await titles(true, true)).toEqual(['电话与在线话术各 20 条'])
  await expect(call('孙浩然', getSubEventList, { object, parent: manual })).rejects.toThrow('没有权限查看')

  const filters = await call('何佳怡', queryAction, {
    object,
    group: GroupSovf.option_filter,
    tag: ContentClass.SubEventList,
  })
  expect(filters.map(({ functionCode }) => functionCode)).toEqual([UNFINISHED_FILTER, ONLY_SELF_FILTER])
})

test('a task tells which contents it has, unless they are hidden from the reader', async () => {
  const object = await tasks('周敏')
  const kinds = async (name: Name) => {
    const [list] = await call(name, events.querySubEventList, { vars: object })
    const task = list!.items.find(({ title }) => title === '请两位新同事试读')!
    return { task, kinds: task.event!.contentLinks!.map(({ contentClassCode }) => contentClassCode) }
  }
  const { task } = await kinds('周敏')
  const added = await call('周敏', events.addResult, { object: task.event!, vars: { title: '反馈' } })
  expect((await kinds('何佳怡')).kinds).toEqual([ContentClass.Result])
  await call('周敏', events.setLinkPrivate, {
    object: { idCode: added.focusId },
    vars: { isPrivate: 1, whiteList: [] },
  })
  expect((await kinds('何佳怡')).kinds).toEqual([])
  expect((await kinds('周敏')).kinds).toEqual([ContentClass.Result])
})

test('who has a list already is sent it again only once something in it is another', async () => {
  const object = await tasks('周敏')
  const read = async (name: Name, known?: string) =>
    (await call(name, events.querySubEventList, { vars: { ...object, known } }))[0]!
  const { digest, items } = await read('周敏')
  expect(await read('周敏', digest)).toMatchObject({ isKnown: true, items: [] })
  // colleagues may do less with the tasks
  expect((await read('何佳怡', digest)).items).toHaveLength(items.length)

  await call('周敏', events.finishEvent, { object: items[0]!.event! })
  const now = await read('周敏', digest)
  expect(now.items[0]!.state).toBe(1)
  await call('周敏', events.setSubEventItemIndex, { object: now.items[0]!, vars: { index: 99 } })
  expect((await read('周敏', now.digest)).items.at(-1)!.idCode).toBe(items[0]!.idCode)
})

test('new tasks of a list begin as its template says, for whoever may use it', async () => {
  const object = await tasks('周敏')
  const read = async () => (await call('周敏', events.querySubEventList, { vars: object }))[0] as SubEventList
  const choose = (name: Name, idCode?: string) =>
    call(name, setSubEventTemplate, { vars: { object, defaultTemplateInfo: { idCode }, defaultTemplate: {} } })
  await expect(choose('孙浩然', templateId('招聘流程'))).rejects.toThrow('没有权限查看')
  await expect(choose('周敏', 'nothing')).rejects.toThrow('模版不存在')
  await choose('周敏', templateId('招聘流程'))
  const { template } = await read()
  expect(template?.title).toBe('招聘流程')

  const { event } = await call('周敏', events.addSubEventItem, { object, vars: { title: '', index: null } })
  await call('周敏', applyDefaultTemplate, { vars: { object: event!, template: template! } })
  const filled = await call('周敏', events.getEventDetail, { object: event! })
  expect([filled.title, filled.contentLinks?.[0]?.title]).toEqual(['招聘流程', '任务'])

  await choose('周敏')
  expect((await read()).template).toEqual({})
})

test('further tasks of an event go into its last list, which is made where there is none', async () => {
  const listOf = async (event: string) => {
    const object = { idCode: demoId(EventClass.Event, event) }
    return (await call('王雨桐', getOrInsertSubEventList, { object })).title
  }
  expect(await listOf('官网与小程序改版')).toBe('开发')
  expect(await listOf('官网与小程序改版 首页与案例页线框图')).toBe('任务列表')
})
