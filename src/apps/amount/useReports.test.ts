// @vitest-environment jsdom
import { computed, effectScope, reactive } from 'vue'
import { expect, test, vi } from 'vitest'
import { network } from '@/kit/http'
import { fakeDevice, hearVoices, letRead } from '@/kit/testing'
import { bff } from '@/model/codes'
import { EventClass } from '@/model/eventClasses'
import type { ContentLink } from '@/model/events'
import { addWorkloadDetail, getWorkload, setWorkload, setWorkloadDetail, type Workload } from '@/model/workload'
import { actAs } from '@/services/testing'
import { demoId } from '../../../server/demo/ids'
import { startTeam } from '../../../server/testTeam'
import { useReports } from './useReports'

const team = startTeam()
const addWorkload = bff<void, ContentLink>('kelbo.base.settings.bff.content.addWorkload')

/** The reports of a workload as its card shows them: after a failure it loads anew. */
async function open() {
  const { toasts } = hearVoices()
  const { content } = await team.call('周敏', addWorkload, {
    object: { idCode: demoId(EventClass.Event, '秋季新品发布会') },
  })
  const object = { idCode: content!.idCode }
  const ask = () => team.call('周敏', getWorkload, { object })
  const stored = reactive<Workload>(await ask())
  const load = async () => void Object.assign(stored, await ask())
  actAs(team, '周敏')
  const change = <Result>(work: () => Promise<Result>) =>
    work().catch(async error => {
      void load()
      throw error
    })
  const show = () => useReports(() => stored, { canEdit: computed(() => true), change })
  const scope = effectScope()
  const reports = scope.run(show)!
  const shown = () => reports.rows.value.map(({ amount }) => amount)
  return {
    ...reports,
    reopen: () => (scope.stop(), show()),
    toasts,
    object,
    load,
    shown,
    held: async () => (await ask()).details!.map(({ amount }) => amount),
  }
}

test('a report whose answer was lost counts once, also when its user goes on writing', async () => {
  const { rows, add, end, shown, held } = await open()
  const { fetch } = network
  let isLost = true
  fakeDevice(network, {
    pauses: [],
    fetch: async (url, call) => {
      const reply = await fetch(url, call)
      if (isLost) throw new TypeError('Failed to fetch')
      return reply
    },
  })
  add()
  rows.value[0]!.amount = 11
  const first = end(rows.value[0]!)
  // before he hears that it failed
  rows.value[0]!.amount = 12
  await first
  isLost = false
  await vi.waitFor(async () => expect([shown(), await held()]).toEqual([[12], [12]]))
})

test('a report that never reached the server is kept, and sent once there is a line', async () => {
  const { rows, add, end, unsaved, reconnected, shown, held } = await open()
  const { fetch } = network
  fakeDevice(network, { pauses: [], fetch: () => Promise.reject(new TypeError('Failed to fetch')) })
  add()
  rows.value[0]!.amount = 8
  await end(rows.value[0]!)
  // the list was read anew without it, and the line went again
  await vi.waitFor(() => expect(unsaved.value).toHaveLength(1))
  fakeDevice(network, { fetch })
  reconnected()
  await vi.waitFor(async () => expect([shown(), await held(), unsaved.value]).toEqual([[8], [8], []]))
})

test('what isn’t reported yet waits for its writer', async () => {
  const { rows, object: owner, add, load, reopen } = await open()
  await team.call('李晓明', addWorkloadDetail, { vars: { owner, idCode: '', amount: 5 } })
  await load()
  rows.value[0]!.amount = 6
  add()
  rows.value[1]!.amount = 8
  const again = reopen()
  expect(again.unsaved.value.map(({ amount }) => amount)).toEqual([6, 8])
  await again.save()
  expect(again.unsaved.value).toEqual([])
  expect(reopen().unsaved.value).toEqual([])
})

test('what is typed over a report stays while others report, and undoes no colleague’s change unseen', async () => {
  const { rows, object: owner, load, end, shown, held } = await open()
  const { object } = await team.call('李晓明', addWorkloadDetail, { vars: { owner, idCode: '', amount: 5 } })
  await load()
  rows.value[0]!.amount = 6
  await team.call('李晓明', setWorkloadDetail, { vars: { ...object, amount: 7 } })
  await load()
  expect(shown()).toEqual([6])
  await end(rows.value[0]!)
  expect(await held()).toEqual([7])
  await new Promise(done => setTimeout(done, 100))
  expect(shown()).toEqual([6])
  letRead()
  await end(rows.value[0]!)
  expect(await held()).toEqual([6])
})

test('whoever reports exactly the total isn’t told that it is too much', async () => {
  const { rows, object, load, add, end, toasts } = await open()
  await team.call('周敏', setWorkload, { vars: { ...object, amount: 3.3, unit: '' } })
  await load()
  for (const amount of [1.1, 1.1, 1.1, 0.000001]) {
    expect(toasts).toEqual([])
    add()
    rows.value.at(-1)!.amount = amount
    await end(rows.value.at(-1)!)
  }
  expect(toasts).toEqual(['报量合计超出总量，请检查'])
})
