import { expect, test } from 'vitest'
import { ContentClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { shownKinds } from './shownKinds'

const kind = (classCode: string, visible = true) => ({ clientOptions: { classCode, visible } })

test.each([
  ['what the event settings name', { _settings: { 'option.eventContent': [kind('a'), kind('b', false)] } }, ['a']],
  [
    'the content settings before them',
    { _contentSettings: { option: [kind('a', false)] }, _settings: { 'option.eventContent': [kind('b')] } },
    [],
  ],
])('an event shows %s', (_name, event, kinds) => {
  expect([...shownKinds(event as Partial<DEvent> as DEvent)]).toEqual(kinds)
})

test('an event shows its usual kinds when the server says nothing', () => {
  expect(shownKinds({} as DEvent)).toContain(ContentClass.Schedule)
})
