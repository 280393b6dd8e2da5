// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { network } from '@/kit/http'
import { storage } from '@/kit/storage'
import { answerRequests, fakeDevice, hearVoices } from '@/kit/testing'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { addCheckItem, getCheckList, getEventContentLinks } from '@/model/eventCodes'
import { $utils } from '.'
import { demoId } from '../../server/demo/ids'
import { startTeam } from '../../server/testTeam'
import { serverGateway } from './gateway'
import { actAs } from './testing'

const team = startTeam()

/** What reached the server, by its id, while the line does what the test says: one entry a try. */
type Try = 'ok' | 'lost' | 'broken' | 'swallowed' | 'wifi page'
function onLine(line: Try[], pauses: number[] = []) {
  hearVoices()
  const sent: { id: string; code: string; title?: string }[] = []
  answerRequests(async (url, { body }) => {
    const { functionCode, condition } = JSON.parse(String(body))
    sent.push({ id: new URL(url).searchParams.get('id') ?? '', code: functionCode, title: condition.vars?.title })
    const now = line.shift() ?? 'ok'
    if (now === 'swallowed') return new Promise<never>(() => {})
    if (now === 'lost') throw new TypeError('Failed to fetch')
    if (now === 'wifi page') return new Response('<html>登录后上网</html>')
    return Response.json({ returnCode: 'SUCCESS' }, { status: now === 'broken' ? 502 : 200 })
  })
  fakeDevice(network, { pauses, silence: 20 })
  const act = (code: string, title?: string, idCode = 'list') =>
    serverGateway
      .execute(1, code, { object: { idCode }, vars: { title } }, { object: { idCode } })
      .then(Boolean, () => false)
  /** "aab": the second try was the first one's, the third another thing */
  const ids = () => {
    const known = [...new Set(sent.map(({ id }) => id))]
    return sent.map(({ id }) => 'abcdef'[known.indexOf(id)]).join('')
  }
  return { act, ids, sent }
}

test('a lost answer is asked for again by the same id, and what comes later waits for it', async () => {
  const { act, ids, sent } = onLine(['lost', 'lost', 'ok'], [5, 5])
  const first = act('x.set', 'old')
  await expect.poll(() => sent.length).toBe(1)
  await new Promise(done => setTimeout(done))
  expect(await Promise.all([first, act('x.set', 'new')])).toEqual([true, true])
  expect(sent.map(({ title }) => title)).toEqual(['old', 'old', 'old', 'new'])
  expect(ids()).toBe('aaab')
})

test('a call of which nothing is heard is sent once more, unless a newer one has taken its place', async () => {
  const { act, ids, sent } = onLine(['swallowed', 'swallowed', 'ok', 'swallowed', 'ok'])
  expect(await act('s.set', 'old', 's')).toBe(true)
  void act('s.set', 'older', 's')
  expect(await act('s.set', 'new', 's')).toBe(true)
  await new Promise(done => setTimeout(done, 50))
  expect([ids(), sent.at(-1)!.title]).toEqual(['aaabc', 'new'])
})

test('a question is asked again also when nobody waits for its answer', async () => {
  const { sent } = onLine(['lost'], [5])
  await serverGateway.execute(1, 'x.get', {}, { quiet: true })
  expect(sent).toHaveLength(2)
})

test('what is added is the same though others have added something before it meanwhile', async () => {
  const { ids } = onLine(['lost'])
  for (const index of [3, 4])
    await serverGateway.execute(1, 'i.addFee', { object: { idCode: 'i' }, vars: { index } }, {}).catch(() => {})
  expect(ids()).toBe('aa')
})

test('an older action isn’t sent behind a newer one', async () => {
  const { act, sent } = onLine(['lost', 'ok'], [5])
  expect(await Promise.all([act('y.set', 'old', 'y'), act('y.set', 'new', 'y')])).toEqual([false, true])
  expect(sent.map(({ title }) => title)).toEqual(['old', 'new'])
})

test.each<[string, Try[], string[], string]>([
  ['the same once more', ['lost', 'ok'], ['z.add', 'z.add'], 'aa'],
  ['the same after a proxy gave up', ['broken', 'ok'], ['z.add', 'z.add'], 'aa'],
  ['the same once a wifi has let the phone in', ['lost', 'wifi page', 'ok'], ['z.add', 'z.add', 'z.add'], 'aaa'],
  ['the same, meant once more after an answer', ['ok', 'ok'], ['z.add', 'z.add'], 'ab'],
  ['back and forth', ['lost', 'ok', 'ok'], ['z.finish', 'z.unfinish', 'z.finish'], 'abc'],
])('by hand: %s', async (_, line, codes, expected) => {
  const { act, ids } = onLine(line)
  for (const code of codes) await act(code, '', 'z')
  expect(ids()).toBe(expected)
})

test.each([{}, 7, 'x', [null, 1, ['a'], ['b', null]]])('the app starts although the phone keeps %j', async rubbish => {
  storage.set('actions.unheard', rubbish)
  vi.resetModules()
  const { act } = await import('./attempts')
  expect(await act({ contents: 'a', object: 'o' }, async () => ({ status: 200, data: '' }))).toMatchObject({
    status: 200,
  })
})

test('what the server did before its answer was lost is done once', async () => {
  const object = { idCode: demoId(EventClass.Event, '秋季新品发布会') }
  const { contentLinks } = await team.call('周敏', getEventContentLinks, { object })
  const list = contentLinks.find(({ contentClassCode }) => contentClassCode === ContentClass.CheckList)!.content!
  actAs(team, '周敏')
  const { fetch } = network
  const lost = [true, true, false]
  fakeDevice(network, {
    pauses: [0, 0],
    fetch: async (url, call) => {
      const reply = await fetch(url, call)
      if (lost.shift()) throw new TypeError('Failed to fetch')
      return reply
    },
  })
  const vars = { parentEvent: object, title: '检查投影', index: null }
  const { result } = await $utils.uiService.executeBffAction(addCheckItem, { object: list, vars })
  const { items } = await team.call('周敏', getCheckList, { object: list, vars: {} })
  expect(items.filter(({ title }) => title === '检查投影').map(({ idCode }) => idCode)).toEqual([result.idCode])
})
