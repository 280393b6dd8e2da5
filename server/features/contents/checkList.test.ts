import { expect, test } from 'vitest'
import { checkItemToSubEvent, progressOf, type CheckList } from '@/model/checkList'
import { addComment, saveComment } from '@/model/comments'
import { ContentClass, EventClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import { moveEvents } from '@/model/moving'
import { isClass } from '@/model/objects'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { eventRow } from '../events/access'
import { takeSnapshot } from '../events/snapshots'
import { startTeam } from '../../testTeam'

const team = startTeam()
const { call } = team
const launch = { idCode: demoId(EventClass.Event, '秋季新品发布会') }

async function listIn(object = launch) {
  const { contentLinks } = await call('周敏', codes.getEventContentLinks, { object })
  return contentLinks.find(({ contentClassCode }) => contentClassCode === ContentClass.CheckList)!
}
const itemsOf = async (vars = {}) =>
  (await call('周敏', codes.getCheckList, { object: (await listIn()).content, vars })).items

test('a line becomes a task, follows it, and goes without it', async () => {
  const [, , object] = await itemsOf()
  await expect(call('孙浩然', checkItemToSubEvent, { object: { idCode: 'nothing' } })).rejects.toThrow('此项不存在')
  const comment = await call('周敏', addComment, { vars: { object: { target: object! } } })
  await call('周敏', saveComment, { vars: { object: { ...comment, text: '线路已报修' } } })
  await call('李晓明', checkItemToSubEvent, { object })
  await call('李晓明', checkItemToSubEvent, { object })
  const line = async () => (await itemsOf()).find(({ idCode }) => idCode === object!.idCode)
  const { event, classCodes } = (await line())!
  expect(classCodes).toEqual([ContentClass.CheckItem, ContentClass.CheckItemRefer])
  expect(event?.title).toBe(object!.title)
  expect(event?.content?._commentCount).toBe(1)

  await call('李晓明', codes.finishEvent, { object: event })
  expect((await line())?.state).toBe(1)
  expect((await listIn()).content?.remark).toBe('3/4')

  await call('周敏', codes.deleteCheckItem, { object })
  const task = await call('周敏', codes.getEventSelf, { object: event })
  expect(isClass(task, EventClass.Finished)).toBe(true)
})

test('the filter leaves out what is done, and says how much that is', async () => {
  const list = await call('周敏', codes.getCheckList, {
    object: (await listIn()).content,
    vars: { filter: { state: 0 } },
  })
  expect(list.items.map(({ title }) => title)).toEqual([expect.stringMatching(/^直播间测试/), '嘉宾接送车辆与司机电话'])
  expect(progressOf(list)).toBe('2/4')
})

test('lines that are still being written count for nothing', () => {
  expect(progressOf({ items: [{ state: 1 }, { state: 0 }, { state: 0, newEditing: true }] })).toBe('1/2')
  expect(progressOf({ items: [{ newEditing: true }] })).toBe('')
})

test('a line that was rewritten meanwhile says so', async () => {
  const [object] = await itemsOf()
  const rewrite = (title: string, before: string) =>
    call('周敏', codes.setCheckItem, { object, vars: { title, _base: { title: before } } })
  await rewrite('检查音响', object!.title!)
  await expect(rewrite('检查话筒', object!.title!)).rejects.toThrow('已被他人改为“检查音响”')
  await rewrite('检查话筒', '检查音响')
  expect((await itemsOf())[0]!.title).toBe('检查话筒')
})

test('a line whose task has gone where its reader can’t follow is read only, and tells nothing new of it', async () => {
  const [, , object] = await itemsOf()
  await call('周敏', checkItemToSubEvent, { object })
  const { event } = (await itemsOf()).find(({ idCode }) => idCode === object!.idCode)!
  const target = await call('周敏', codes.newEvent, { vars: {} })
  await call('周敏', moveEvents, { target, moveList: [event] })
  await call('周敏', codes.setEventTitle, { object: { ...event!, title: '机密' } })
  const { items } = await call('李晓明', codes.getCheckList, { object: (await listIn()).content })
  const line = items.find(({ idCode }) => idCode === object!.idCode)!
  expect(line).toMatchObject({
    title: object!.title,
    classCodes: expect.arrayContaining([ContentClass.CheckItemRefer]),
  })
  const { idCode } = takeSnapshot(
    { server: team.server, user: { idCode: personId('周敏'), name: '周敏' } },
    eventRow(team.server, launch.idCode)!,
  )
  const { contentLinks } = await call('李晓明', codes.getEventContentLinks, { object: { idCode } })
  const frozen = contentLinks.find(({ contentClassCode }) => contentClassCode === ContentClass.CheckList)!.content
  const { data } = frozen as unknown as { data: CheckList }
  expect(data.items!.map(({ title }) => title)).toEqual(items.map(({ title }) => title))
  const vars = { title: '改写', _base: { title: line.title } }
  await expect(call('李晓明', codes.setCheckItem, { object, vars })).rejects.toThrow('事项不存在或没有权限查看')
})
