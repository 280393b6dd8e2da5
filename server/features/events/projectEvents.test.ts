import { expect, test, vi } from 'vitest'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { addSubEventItem, getEventContentLinks } from '@/model/eventCodes'
import { getProjectEvents } from '@/model/eventLists'
import { todoUnfinished } from '@/model/home'
import { demoId } from '../../demo/ids'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const tag = (title: string) => demoId('kelbo.tag.Tag', title)
const asked = { tags: [] as string[], createOrder: -1, states: [0, 1], from: 0, size: 50 }

async function titles(more: Partial<typeof asked>, name: Name = '周敏') {
  const object = { idCode: demoId(EventClass.Event, '官网与小程序改版') }
  const rows = await call(name, getProjectEvents, { vars: { object, ...asked, ...more } })
  return rows.map(({ title }) => title)
}

test('the events of all levels are found by state and tag, page by page', async () => {
  const all = await titles({})
  expect(all.length).toBeGreaterThan(4)
  expect(await titles({ createOrder: 1 })).toEqual([...all].reverse())
  expect(await titles({ from: 2, size: 2 })).toEqual(all.slice(2, 4))
  expect((await titles({ states: [0] })).length + (await titles({ states: [1] })).length).toBe(all.length)
  expect(await titles({ tags: [tag('执行'), tag('筹备')] })).toEqual(['旧链接跳转对照表', '移动端视觉稿'])
  expect(await titles({ tags: [tag('复盘')] })).toEqual([])
})

test('what came together stays in the order in which it was made', async () => {
  const object = { idCode: demoId(EventClass.Event, '官网与小程序改版') }
  const { contentLinks } = await call('周敏', getEventContentLinks, { object })
  const list = contentLinks.find(({ contentClassCode }) => contentClassCode === ContentClass.SubEventList)!.content!
  const made = ['一', '二', '三', '四', '五', '六']
  vi.useFakeTimers({ toFake: ['Date'] })
  for (const title of made) await call('周敏', addSubEventItem, { object: list, vars: { title } })
  vi.useRealTimers()
  expect((await titles({ createOrder: 1 })).slice(-6)).toEqual(made)
  expect((await titles({})).slice(0, 6)).toEqual([...made].reverse())
  const todos = await call('周敏', todoUnfinished, { vars: { subjectIdCode: '' } })
  const tasks = todos.flatMap(({ list }) => list.map(({ title }) => title!))
  expect(tasks.filter(title => made.includes(title))).toEqual(made)
})
