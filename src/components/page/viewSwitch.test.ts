import { expect, test } from 'vitest'
import { viewSwitch } from './viewSwitch'

const project = { idCode: 'Event@1', classCodes: ['Event'], title: '项目', creator: { idCode: 'User@1' } }
const topic = { idCode: 'Topic@1', classCodes: ['Topic'], title: '对话' }
const whole = { title: '内容' }
const field = { title: '对话', output: { enterField: 'topic' } }

test.each([
  { from: 'the object into a field of it', object: { ...project, topic }, into: field, next: topic, root: 'Event@1' },
  { from: 'an object that lacks the field', object: project, into: field, next: project, root: undefined },
  { from: 'a field back to its object', object: topic, root0: project, into: whole, next: project, root: undefined },
  { from: 'the object to another view of it', object: project, into: whole, next: project, root: undefined },
])('from $from', ({ object, root0, into, next, root }) => {
  const vars: Record<string, unknown> = { rootObject: root0 }
  const switched = viewSwitch({ object, vars, views: [{}, into] }, 1)
  const { idCode, classCodes, title } = next
  expect(switched).toMatchObject({ object: { idCode, classCode: classCodes, title }, viewIndex: 1, view: into })
  expect(switched.object).not.toHaveProperty('creator')
  expect((vars.rootObject as typeof project | undefined)?.idCode).toBe(root)
})
