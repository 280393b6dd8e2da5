import { expect, test } from 'vitest'
import * as contracts from '@/model/contracts'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import { copyEvents, getProjectTree } from '@/model/moving'
import { demoId } from '../../demo/ids'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const site = { idCode: demoId(EventClass.Event, '官网与小程序改版') }

const listsIn = async (who: Name, object: { idCode: string }) => {
  const { contentLinks } = await call(who, codes.getEventContentLinks, { object })
  const lists = contentLinks.filter(({ contentClassCode }) => contentClassCode === ContentClass.SubEventList)
  return Promise.all(lists.map(({ content }) => call(who, codes.querySubEventList, { vars: content })))
}

/** Each begins anew, so that it shows what a member finds now. */
const ways: [string, (who: Name) => Promise<unknown>][] = [
  ['the lists of tasks', who => listsIn(who, site)],
  [
    'a snapshot',
    async who =>
      call(who, codes.getSnapshotDetail, { object: await call('王雨桐', contracts.createContract, { object: site }) }),
  ],
  [
    'a copy of the event',
    async who => {
      const target = await call(who, codes.newEvent, { vars: {} })
      await call(who, copyEvents, { target, copyList: [site] })
      const { children } = await call(who, getProjectTree, { object: target })
      return listsIn(who, children!.at(-1)!)
    },
  ],
]

test.each(ways)('%s tells visitors what is in the tasks only where they may enter them', async (way, look) => {
  await call('王雨桐', codes.publishEvent, { object: site })
  const tells = async (who: Name, allowEnterChildren: boolean) => {
    await call('王雨桐', codes.setEventSettings, { object: site, vars: { settings: { allowEnterChildren } } })
    const found = JSON.stringify(await look(who))
    expect(found).toContain('旧链接跳转对照表')
    return found.includes('约 240 条')
  }
  expect([await tells('何佳怡', true), await tells('何佳怡', false)]).toEqual([true, false])
  // what is signed is also for those who don't belong to the event
  expect(await tells('孙浩然', false)).toBe(way !== 'a snapshot')
})
