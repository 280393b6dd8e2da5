// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { network } from '@/kit/http'
import { fakeDevice, hearVoices } from '@/kit/testing'
import { EventClass } from '@/model/eventClasses'
import { getEventSelf, saveEventContent } from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { readRich, richOf } from '@/model/richText'
import { actAs } from '@/services/testing'
import { demoId } from '../../../../server/demo/ids'
import { startTeam } from '../../../../server/testTeam'
import { storedText } from './storedText'

const team = startTeam()
const title = '秋季新品发布会'
const launch = { idCode: demoId(EventClass.Event, title), classCodes: [EventClass.Event], title }
const write = (...lines: string[]) =>
  team.call('李晓明', saveEventContent, { object: launch, vars: { content: { text: richOf(...lines) } } })

/** 周敏 has opened the text, and `meanwhile` happens around her first save. */
async function opened(meanwhile: (save: () => Promise<Response>) => Promise<Response>) {
  await write('场地')
  actAs(team, '周敏')
  hearVoices()
  const { fetch } = network
  let isFirst = true
  fakeDevice(network, {
    fetch: async (url, call) => {
      const save = () => fetch(url, call)
      if (!url.includes('event.saveContent') || !isFirst) return save()
      isFirst = false
      return meanwhile(save)
    },
  })
  const text = storedText({ object: { ...launch } as DEvent })
  const begun = await text.beginPatiently()
  return (...lines: string[]) => text.save({ ...begun, text: richOf(...lines) })
}
/** What her opener still knows of it is empty, and the server takes its time. */
async function late() {
  await write('周五前回电')
  actAs(team, '周敏')
  const { fetch } = network
  fakeDevice(network, {
    fetch: async (url, call) => {
      await new Promise(done => setTimeout(done, 700))
      return fetch(url, call)
    },
  })
  return storedText({ object: { ...launch, content: { idCode: '' } } as DEvent })
}

const words = async () => {
  const { content } = await team.call('周敏', getEventSelf, { object: launch })
  return readRich(content?.text).text.trim().split('\n')
}

test('what a colleague saves while mine is on its way stays', async () => {
  const save = await opened(async save => {
    await write('场地', '酒店已订')
    return save()
  })
  await save('场地', '预算已批')
  expect(await words()).toEqual(['场地', '酒店已订', '预算已批'])
})

test('a text whose answer was lost isn’t joined with itself', async () => {
  const save = await opened(async save => {
    await save()
    throw new TypeError('Failed to fetch')
  })
  await expect(save('场地', '预算已批')).rejects.toThrow()
  await save('场地', '预算全批了')
  expect(await words()).toEqual(['场地', '预算全批了'])
})

test('an editor that opened with an old text gets the stored one when it comes, and whoever types it again has it once', async () => {
  const text = await late()
  const taken: string[] = []
  const takes = ({ text = '' }) => !!taken.push(readRich(text).text.trim())
  expect((await text.begin(takes)).text).toBeUndefined()
  await expect.poll(() => taken).toEqual(['周五前回电'])

  const typing = await late()
  const begun = await typing.begin(() => false)
  await typing.save({ ...begun, title: launch.title, text: richOf('周五前回电给王工') })
  expect(await words()).toEqual(['周五前回电给王工'])
})
