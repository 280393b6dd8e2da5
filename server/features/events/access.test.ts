import { expect, test } from 'vitest'
import * as contracts from '@/model/contracts'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import { copyEvents, getProjectTree } from '@/model/moving'
import { queryOwnTemplates, queryTemplateTree, saveTemplate } from '@/model/templates'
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
  [
    'a template of its tasks',
    async who => {
      const { title, treeNodes } = await call(who, queryTemplateTree, { vars: site })
      const linkIdCodes = treeNodes.map(({ id }) => id)
      const subItemIdCodes = treeNodes.flatMap(({ children }) => children.map(({ id }) => id))
      const vars = { title, event: site, object: {}, linkIdCodes, subItemIdCodes, subItemEventIdCodes: [] }
      await call(who, saveTemplate, { vars })
      return listsIn(who, (await call(who, queryOwnTemplates, { vars: {} }))[0]!)
    },
  ],
]

test.each(ways)('%s tells members what is in the tasks only where they may enter them', async (_way, look) => {
  const tells = async (allowEnterChildren: boolean) => {
    await call('王雨桐', codes.setEventSettings, { object: site, vars: { settings: { allowEnterChildren } } })
    const found = JSON.stringify(await look('孙浩然'))
    expect(found).toContain('旧链接跳转对照表')
    return found.includes('约 240 条')
  }
  expect([await tells(true), await tells(false)]).toEqual([true, false])
})
