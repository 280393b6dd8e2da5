import { expect, test } from 'vitest'
import { kindsOf } from './newEventKinds'

test('a kind keeps its own picture, else has that of its action; what the app can’t begin is listed too', () => {
  const task = { actionCode: 'action.task.new', title: '任务' }
  const kinds = kindsOf([
    { output: task },
    { output: { ...task, image: 'own.png' } },
    { output: { title: '没有动作' } },
    {},
    { output: { actionCode: 'action.later.new', title: '以后' } },
  ])
  expect(kinds.map(({ title, image }) => [title, image])).toEqual([
    ['任务', '/static/imgs/covers/clipboard.svg'],
    ['任务', 'own.png'],
    ['以后', undefined],
  ])
})
