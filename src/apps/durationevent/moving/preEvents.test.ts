import { expect, test } from 'vitest'
import { ContentClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { changes, numbered, readNumbers } from './preEvents'

const relation = (idCode: string, pre: string) => ({ idCode, pre: { idCode: pre }, post: { idCode: '' } })
const holding = (...lists: DEvent[][]): DEvent => ({
  idCode: 'project',
  contentLinks: [
    { idCode: 'text', contentClassCode: ContentClass.Result },
    ...lists.map((events, list) => ({
      idCode: `${list}`,
      contentClassCode: ContentClass.SubEventList,
      content: { idCode: `${list}`, items: events.map(event => ({ idCode: event.idCode, event })) },
    })),
  ],
})

test('the tasks of all lists are numbered in one series, and their numbers stand in the order of texts', () => {
  const plain = Array.from({ length: 9 }, (_, place): DEvent => ({ idCode: `${place + 1}` }))
  const pres = [relation('a', '2'), relation('b', '10'), relation('c', '2'), relation('d', 'elsewhere')]
  const tasks = numbered(holding(plain, [{ idCode: '10' }, { idCode: '11', pres }]))
  expect(tasks.map(({ event }) => event.idCode)).toEqual(Array.from({ length: 11 }, (_, place) => `${place + 1}`))
  expect(tasks.at(-1)!.text).toBe('10,2')
})

test.each([
  ['', []],
  ['1, 3', [1, 3]],
  ['2,2', [2]],
  ['2x', [2]],
  ['1，3', [1, 3]],
  ['１、２。３', [1, 2, 3]],
  ['1.3', [1, 3]],
  ['1,,3', undefined],
  ['1,3,', undefined],
  ['0', undefined],
  ['4', undefined],
])('of three tasks %j names %o', (text, numbers) => expect(readNumbers(text, 3)).toEqual(numbers))

test('only what was read changes; what was there twice stays once', () => {
  const [one, two, three] = ['1', '2', '3'].map((idCode): DEvent => ({ idCode }))
  const pres = [relation('a', '1'), relation('again', '1'), relation('gone', '9')]
  const { bulkAdd, bulkDel } = changes([
    { event: { ...one!, pres }, text: '' },
    { event: { ...two!, pres }, text: '', before: [one!, three!] },
    { event: three!, text: '', before: [] },
  ])
  expect(bulkAdd.map(({ pre, post }) => [pre.idCode, post.idCode])).toEqual([['3', '2']])
  expect(bulkDel.map(({ idCode }) => idCode)).toEqual(['again', 'gone'])
})
