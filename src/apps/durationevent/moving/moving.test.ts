// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { answerRequests, hearVoices } from '@/kit/testing'
import { ContentClass } from '@/model/eventClasses'
import type { TreeEvent } from '@/model/moving'
import { $utils } from '@/services'
import { PubsubTags } from '@/event/tags'
import { refeTagAction, refeTagResultAction } from './stationActions'
import { parked } from './stations'
import { moveInto } from './tellMoved'
import { useStation } from './useStation'
import { listsOf, toggled, wayTo } from './treeLevels'

test('what is laid in again comes to the front under its new name, each user for himself', async () => {
  const heard = hearVoices()
  const task = { idCode: 'task', title: '海报', root: {}, parent: { idCode: 'project', title: '开业' } }
  const reference = { idCode: 'line', classCodes: [ContentClass.SubEventItem, ContentClass.SubEventItemRefer] }
  $utils.DC.getSubject().idCode = 'User@one'
  await refeTagAction({ object: task })
  await refeTagAction({ object: { ...reference, event: { idCode: 'other', title: '横幅' } } })
  await refeTagAction({ object: { idCode: 'line', event: { ...task, title: '大海报' } } })
  await refeTagResultAction({ object: { idCode: 'result', title: '总结' } })
  expect(parked('events')).toEqual([
    { idCode: 'task', title: '大海报', _isRef: false, parent: task.parent },
    { idCode: 'other', title: '横幅', _isRef: true },
  ])
  expect(parked('results')).toEqual([{ idCode: 'result', title: '总结' }])
  expect(heard.toasts).toEqual(Array(4).fill('已加入'))
  $utils.DC.getSubject().idCode = 'User@two'
  expect(parked('events')).toEqual([])
})

test('what another tab has laid in stays when something is taken out', async () => {
  hearVoices()
  $utils.DC.getSubject().idCode = 'User@three'
  const lay = (idCode: string) => refeTagResultAction({ object: { idCode, title: idCode } })
  await lay('one')
  const { entries, remove } = useStation('results', { idCode: 'event' }, () => undefined)
  await lay('two')
  remove(entries.value[0]!)
  expect(parked('results').map(({ idCode }) => idCode)).toEqual(['two'])
})

test('an event is found in its list, wherever it lies', () => {
  const inList = (idCode: string, list: string, more = {}): TreeEvent => ({ idCode, source: { idCode: list }, ...more })
  const root: TreeEvent = {
    idCode: 'root',
    subItemLists: [{ idCode: 'a' }, { idCode: 'b' }],
    children: [
      inList('one', 'a'),
      inList('two', 'b', { subItemLists: [{ idCode: 'c' }], children: [inList('deep', 'c')] }),
    ],
  }
  expect(listsOf(root).map(({ events }) => events.map(({ idCode }) => idCode))).toEqual([['one'], ['two']])
  expect(wayTo(root, 'deep').map(({ idCode }) => idCode)).toEqual(['root', 'two', 'deep'])
  expect(wayTo(root, 'nowhere')).toEqual([])
})

test.each([
  [['a'], 'a', true, []],
  [['a'], 'b', true, ['b']],
  [['a'], 'b', false, ['a', 'b']],
  [['a', 'b'], 'a', false, ['b']],
])('of %o a tap on %s with single=%s leaves %o', (chosen, tapped, single, left) => {
  const named = (ids: string[]) => ids.map(idCode => ({ idCode }))
  expect(toggled(named(chosen), { idCode: tapped }, single)).toEqual(named(left))
})

test('open lists look for a task that may have moved although no answer said so', async () => {
  answerRequests(() => Promise.reject(new TypeError('reset')))
  const told: unknown[] = []
  $utils.subscribe(PubsubTags.DEventSubEventMove, null, (_topic, moved) => told.push(moved))
  await expect(moveInto({ idCode: 'task' }, { idCode: 'list' })).rejects.toThrow()
  await expect.poll(() => told).toEqual([{ idCode: 'task' }])
})

test('the event and the lists from which something was to come look when no answer said so', async () => {
  hearVoices()
  $utils.DC.getSubject().idCode = 'User@four'
  await refeTagAction({ object: { idCode: 'laid', title: '海报' } })
  answerRequests(() => Promise.reject(new TypeError('reset')))
  const told: unknown[] = []
  $utils.subscribe(PubsubTags.DEventSubEventMove, null, (_topic, moved) => told.push(moved.idCode))
  const answers: string[] = []
  const { entries, choose, move } = useStation('events', { idCode: 'event' }, name => answers.push(name))
  choose(entries.value[0]!)
  await move()
  await expect.poll(() => told).toEqual(['laid'])
  expect([answers, parked('events').length]).toEqual([['confirm'], 1])
})
