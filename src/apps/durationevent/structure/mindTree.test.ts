import { expect, test } from 'vitest'
import { ContentClass, EventClass, MemberClass } from '@/model/eventClasses'
import type { NavTreeNode } from '@/model/moving'
import { closedNodes, levelOf, openLevel, personOf, titleOf, toNode, type MindNode } from './mindTree'

const event = (idCode: string, more: Partial<NavTreeNode> = {}): NavTreeNode => ({ idCode, classCodes: [], ...more })
const list = (idCode: string, ...children: NavTreeNode[]) =>
  event(idCode, { classCodes: [ContentClass.Link], children })
const ids = ({ id, children }: MindNode): unknown[] => [id, ...children.map(ids)]

test('finished work is left out with what is below it, but never the root', () => {
  const done = { classCodes: [EventClass.Finished] }
  const tree = event('root', { ...done, children: [list('a', event('one', done), event('two')), list('b')] })
  expect(ids(toNode(tree, false))).toEqual(['root', ['a', ['one'], ['two']], ['b']])
  expect(ids(toNode(tree, true))).toEqual(['root', ['a', ['two']], ['b']])
})

test('an event that two lists refer to has a place in both, and only what wasn’t sent can be opened', () => {
  const shared = event('shared', { isRefer: true, contentLinksCount: 2 })
  const root = toNode(
    event('root', { children: [list('a', shared), list('b', shared, event('deep', { contentLinksCount: 1 }))] }),
    false,
  )
  expect(ids(root)).toEqual(['root', ['a', ['shared_a']], ['b', ['shared_b'], ['deep']]])
  const [deep] = closedNodes(root)
  expect([deep?.id, closedNodes(root).length]).toEqual(['deep', 1])

  const link = (kind: string, content: object) => ({
    idCode: 'link',
    contentClassCode: kind,
    content: { idCode: '', ...content },
  })
  const links = [
    link(ContentClass.Result, {}),
    link(ContentClass.SubEvent, {}),
    link(ContentClass.SubEvent, { event: shared, isRefer: true }),
  ]
  expect(levelOf(links, deep!, false).map(({ id }) => id)).toEqual(['shared_deep'])
})

test('an event opens with its lists, but not with what is still to be loaded', () => {
  const root = toNode(
    event('root', { children: [list('a', event('one')), event('deep', { contentLinksCount: 1 })] }),
    false,
  )
  for (const node of [root, ...root.children]) node.expanded = false
  openLevel(root)
  expect([root, ...root.children].map(({ expanded }) => expanded)).toEqual([true, true, false])
})

test.each([
  ['', '（空）'],
  ['二'.repeat(20), '二'.repeat(20)],
  ['二'.repeat(21), `${'二'.repeat(20)}...`],
  ['a'.repeat(41), `${'a'.repeat(40)}...`],
  [`a${'二'.repeat(20)}`, `a${'二'.repeat(19)}...`],
])('%j is drawn as %j', (title, drawn) => expect(titleOf(event('one', { title }))).toBe(drawn))

test('the leader stands for an event, else whoever carries it out', () => {
  const user = (name: string) => ({ user: { idCode: name, name } })
  const executor = { ...user('executor'), classCodes: [MemberClass.Executor] }
  const cases: [Partial<NavTreeNode>, string | undefined][] = [
    [{ leader: user('leader'), members: [executor] }, 'leader'],
    [{ members: [user('member'), executor] }, 'executor'],
    [{ members: [user('member')], _executor: [executor] }, undefined],
    [{ _executor: [executor] }, 'executor'],
  ]
  for (const [more, name] of cases) expect(personOf(event('event', more))?.name).toBe(name)
})
