import { expect, test } from 'vitest'
import type { ContentLink, DEvent } from '@/model/events'
import { indexAt, isEmptyItem, otherLists, sourceOf } from './listItems'

test.each([
  ['to the top', [3, 1, 2], 0, 0],
  ['to the bottom', [2, 3, 1], 2, 4],
  ['between the others', [2, 1, 3], 1, 2.5],
  ['alone', [5], 0, 0],
])('a line that was moved %s gets its number from its neighbours', (_, indices, place, index) => {
  expect(
    indexAt(
      indices.map(number => ({ index: number })),
      place,
    ),
  ).toBe(index)
})

test('the other lists keep their numbers, and long titles are cut', () => {
  const link = (id: string, kind: string, title: string): ContentLink => ({
    idCode: `link ${id}`,
    contentClassCode: kind,
    title,
    content: { idCode: id },
  })
  const links = [
    link('1', 'tasks', '一二三四五六七八九十'),
    link('2', 'other', '票'),
    link('3', 'tasks', '自己'),
    link('4', 'tasks', '一二三四五六七八九十一'),
  ]
  expect(otherLists(links, 'tasks', '3').map(({ name }) => name)).toEqual([
    '1. 一二三四五六七八九十',
    '3. 一二三四五六七八九十...',
  ])
})

const named = (title: string, parent?: object) => ({ idCode: title, title, parent }) as DEvent
test.each<[string, DEvent]>([
  ['任务', named('任务')],
  ['项目...', { ...named('任务', named('项目\n第二行')), root: named('项目\n第二行') }],
  ['项目 \\ 阶段', { ...named('任务', named('阶段', named('项目'))), root: named('项目') }],
  ['项目 \\ ... \\ 小组', { ...named('任务', named('小组', named('阶段'))), root: named('项目') }],
])('a reference comes from %s', (source, event) => expect(sourceOf(event)).toBe(source))

test.each([
  [true, { newEditing: true }],
  [false, { newEditing: false }],
  [false, { newEditing: true, title: '字' }],
  [false, { newEditing: true, event: { idCode: 'e', content: { idCode: 'c', links: [{ idCode: 'l' }] } } }],
])('empty: %s for %j', (empty, item) => expect(isEmptyItem(item)).toBe(empty))
