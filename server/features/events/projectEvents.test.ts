import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { getProjectEvents } from '@/model/eventLists'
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
