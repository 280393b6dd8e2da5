import { expect, test } from 'vitest'
import { GroupSovf } from '@/model/constants'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import * as home from '@/model/home'
import { queryAction } from '@/model/menus'
import { isClass } from '@/model/objects'
import { finishToDo, setToDo } from '@/model/schedules'
import { demoId } from '../../demo/ids'
import { workspaceId } from '../../demo/people'
import { startTeam } from '../../testTeam'

const { call } = startTeam()
const launch = { idCode: demoId(EventClass.Event, '秋季新品发布会') }

test('what somebody puts among his to-dos is done for him alone', async () => {
  const todos = async () =>
    (await call('何佳怡', home.todoUnfinished)).flatMap(({ list }) => list.map(({ main }) => main.title))
  const offered = async () => {
    const menu = { object: launch, group: GroupSovf.menu, tag: EventClass.Event }
    return (await call('何佳怡', queryAction, menu)).map(({ name }) => name).filter(name => name?.includes('待办'))
  }
  expect([await offered(), await todos()]).toEqual([['转为待办'], expect.not.arrayContaining(['秋季新品发布会'])])
  await call('何佳怡', setToDo, { object: launch })
  expect([await offered(), await todos()]).toEqual([
    ['完成待办', '移出待办'],
    expect.arrayContaining(['秋季新品发布会']),
  ])
  await call('何佳怡', finishToDo, { object: launch })
  expect(await todos()).not.toContain('秋季新品发布会')
  expect((await call('何佳怡', home.todoFinished, { vars: { offset: 0 } })).map(({ title }) => title)).toContain(
    '秋季新品发布会',
  )
  expect(isClass(await call('周敏', codes.getEventSelf, { object: launch }), EventClass.Finished)).toBe(false)
})

test('a task becomes a project of its own from its menu', async () => {
  const { contentLinks } = await call('周敏', codes.getEventContentLinks, { object: launch })
  const list = contentLinks.find(link => link.contentClassCode === ContentClass.SubEventList)!
  const [{ items }] = (await call('周敏', codes.querySubEventList, { vars: list.content })) as [codes.ItemList]
  const object = { idCode: items.find(({ state }) => !state)!.event!.idCode }
  const offers = async () => {
    const actions = await call('周敏', queryAction, { object, group: GroupSovf.menu, tag: EventClass.Event })
    return actions.some(({ functionCode }) => functionCode === 'apps/durationevent/toRoot')
  }
  expect(await offers()).toBe(true)
  const vars = { _tenant: { idCode: workspaceId('山岚设计') }, keepRefer: true }
  await call('周敏', codes.setAsRoot, { object, vars })
  const [latest] = await call('周敏', home.projectListMine, { vars: { size: 1 } })
  expect(latest!.idCode).toBe(object.idCode)
  expect(await call('周敏', codes.getEventSelf, { object })).toMatchObject({ root: {}, parent: {} })
  expect(await offers()).toBe(false)
})
