import { expect, test } from 'vitest'
import type { ListItem } from '@/model/eventCodes'
import { countTags, updateTask, withTags } from './tasks'

const task = (title: string, ...tags: string[]): ListItem => ({
  idCode: title,
  title,
  event: { idCode: `e@${title}`, title, tags: tags.map(tag => ({ title: tag })) },
})
const titles = (items: ListItem[]) => items.map(({ title }) => title).join('')

test('tags are counted as they come, and any chosen one lets a task through', () => {
  const items = [task('a', '舞台'), task('b'), task('c', '物料', '舞台'), task('d', '现场')]
  expect(countTags(items)).toEqual([
    { title: '舞台', count: 2 },
    { title: '物料', count: 1 },
    { title: '现场', count: 1 },
  ])
  expect(titles(withTags(items, new Set()))).toBe('abcd')
  expect(titles(withTags(items, new Set(['物料'])))).toBe('c')
  expect(titles(withTags(items, new Set(['现场', '舞台'])))).toBe('acd')
  // the last one with it has lost it, and nobody could tap it off
  expect(titles(withTags(items, new Set(['灯光'])))).toBe('abcd')
})

test('a row follows its task’s page without sharing records with it', () => {
  const item = task('a')
  const page = { idCode: 'e@a', title: 'b', _loadState: 3, contentLinks: [{ idCode: 'l', content: { idCode: 'c' } }] }
  updateTask(item, page)
  page.contentLinks[0]!.idCode = 'changed'
  expect(item).toMatchObject({ title: 'b', event: { title: 'b', contentLinks: [{ idCode: 'l' }] } })
  expect(item.event).not.toHaveProperty('_loadState')
  // a state alone leaves the rest as it was
  updateTask(item, { classCodes: ['done'] })
  expect(item).toMatchObject({ title: 'b', event: { classCodes: ['done'], contentLinks: [{ idCode: 'l' }] } })
})
