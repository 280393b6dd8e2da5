// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { addCheckItem, getCheckList, getEventContentLinks, getEventSelf } from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { readRich, writeRich } from '@/model/richText'
import { demoId } from '../../server/demo/ids'
import { personId } from '../../server/demo/people'
import { startTeam, type Name } from '../../server/testTeam'

/** Another course of things: `SEED=7 ROUNDS=40 npx vitest run src/services/badLine.test.ts` */
const { SEED = '1', ROUNDS = '4' } = process.env
const team = startTeam()
const launch = { idCode: demoId(EventClass.Event, '秋季新品发布会'), classCodes: [EventClass.Event] }

/** Numbers from 0 to 1, the same ones for the same seed. */
function dice(seed: number) {
  let state = seed
  return () => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fff_ffff
    return state / 0x8000_0000
  }
}

/** An app of its own. A third of its calls never arrives, and a third of the answers is lost on the way back. */
async function phoneOf(name: Name, roll: () => number) {
  vi.resetModules()
  // actions load when they are used, and would be those of the phone that came last
  let actions: Record<string, unknown> = {}
  const dispatch = async (path: string, params: unknown) =>
    (actions[path.split('/').pop()!] as (params: unknown) => unknown)(params)
  vi.doMock('@/apps/actions', () => ({ dispatch, dispatchPath: dispatch }))
  const { network } = await import('@/kit/http')
  const { voices } = await import('@/kit/voices')
  const { $utils } = await import('@/services')
  const { fillSubject } = await import('@/services/session')
  const { storedText } = await import('@/apps/durationevent/texts/storedText')
  actions = await import('@/apps/durationevent/actions')
  fillSubject({ idCode: personId(name), name })
  Object.assign(voices, { toast: () => {}, hideLoading: () => {} })
  network.pauses = [1, 1]
  network.fetch = async (url, { method, body, headers }) => {
    const luck = roll() * 3
    if (luck < 1) throw new TypeError('Failed to fetch')
    const { pathname, search } = new URL(url)
    const own = { ...(headers as Record<string, string>), 'Sorvik-Token': team.tokenOf(name) }
    const reply = await fetch(new URL(pathname + search, team.url), { method, body, headers: own })
    if (luck < 2) throw new TypeError('Failed to fetch')
    return reply
  }
  return { $utils, storedText }
}

/** As a person does who is told to try again. */
async function untilDone<Result>(work: () => Promise<Result>): Promise<Result> {
  for (;;) {
    try {
      return await work()
    } catch (error) {
      if ((error as { code?: string }).code) throw error
    }
  }
}

test(
  'four phones on a bad line write in one project, and nothing is doubled or missing',
  { timeout: 120_000 },
  async () => {
    const { contentLinks } = await team.call('周敏', getEventContentLinks, { object: launch })
    const list = contentLinks.find(({ contentClassCode }) => contentClassCode === ContentClass.CheckList)!.content!
    const lines = async () => {
      const { items } = await team.call('周敏', getCheckList, { object: list, vars: {} })
      return items.map(({ title }) => title!)
    }
    const words = async () =>
      readRich((await team.call('周敏', getEventSelf, { object: launch })).content?.text)
        .text.trim()
        .split('\n')
    const [linesBefore, wordsBefore] = [await lines(), await words()]

    const people: Name[] = ['周敏', '李晓明', '陈思远', '王雨桐']
    // all of them may change the text
    team.server.db.run('UPDATE eventMembers SET executor = 1 WHERE event = ?', launch.idCode)
    const phones = []
    for (const [index, name] of people.entries())
      phones.push({ name, ...(await phoneOf(name, dice(Number(SEED) * 100 + index * 7919))) })
    const written: string[] = []
    await Promise.all(
      phones.map(async ({ name, $utils, storedText }) => {
        for (let round = 1; round <= Number(ROUNDS); round++) {
          const title = `${name}的第${round}行。`
          written.push(title)
          const vars = { parentEvent: launch, title, index: null }
          await untilDone(() => $utils.uiService.executeBffAction(addCheckItem, { object: list, vars }))
          const text = storedText({ object: { ...launch } as DEvent })
          const begun = await untilDone(() => text.beginPatiently())
          const { text: plain } = readRich(begun.text)
          const mine = `${plain.trim()}\n${title}`
          const content = `<p>${mine.split('\n').join('</p><p>')}</p>`
          await untilDone(() => text.save({ ...begun, text: writeRich({ delta: null, content, text: mine }) }))
        }
      }),
    )
    expect((await lines()).sort()).toEqual([...linesBefore, ...written].sort())
    expect((await words()).sort()).toEqual([...wordsBefore, ...written].sort())
  },
)
