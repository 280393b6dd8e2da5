import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/messages'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'
import { addRoom } from './rooms'

const team = startTeam()
const { call } = team

test('whoever has read on in a long list of rooms gets all of them anew', async () => {
  const caller = { server: team.server, db: team.server.db, user: { idCode: personId('周敏') } }
  for (let n = 0; n < 101; n++) {
    const topic = addRoom(caller, { kind: 'group', creator: personId('周敏'), members: [personId('周敏')] })
    await call('周敏', codes.readInbox, { object: { idCode: topic } })
  }
  expect((await call('周敏', codes.getInboxes, { vars: { size: 101 } })).boxes).toHaveLength(101)

  // the next page begins behind a time, which several may have
  team.server.db.run("UPDATE topics SET createTime = createTime / 1000 * 1000 WHERE kind = 'group'")
  const [first, found] = [await call('周敏', codes.getInboxes, { vars: { size: 500 } }), new Set<string>()]
  for (let before: string | undefined, isEnd = false; !isEnd;) {
    const { boxes, isPageEnd } = await call('周敏', codes.getInboxes, { vars: { size: 7, before } })
    for (const { topic } of boxes) found.add(topic.idCode)
    before = boxes.at(-1)?.lastModifyTime
    isEnd = isPageEnd
  }
  expect(found.size).toBe(first.boxes.length)
})

test('a room of two that somebody hid still tells him whom he writes to', async () => {
  const pair = await call('何佳怡', codes.getPrivateTopic, { object: { idCode: personId('孙浩然') } })
  await call('孙浩然', codes.hideInbox, { object: pair })
  expect((await call('孙浩然', codes.getInboxes, { vars: {} })).boxes.map(({ topic }) => topic.idCode)).not.toContain(
    pair.idCode,
  )
  expect(await call('孙浩然', codes.getInbox, { object: pair })).toMatchObject({ other: { name: '何佳怡' } })
})

test('a group talks about the tasks of the event above it, unless that is closed to its people', async () => {
  const roomOf = async (title: string) =>
    (await call('周敏', codes.pullTopic, { object: { idCode: demoId(EventClass.Event, title) } }))!
  const add = (object: object, title: string) =>
    call('周敏', codes.addTopic, { object, vars: { title, members: [{ idCode: personId('孙浩然') }] } })
  const projectOf = async (who: Name, object: object) => (await call(who, codes.getInbox, { object }))!.topic.project

  const page = { from: 0, size: 3 }
  const [group] = await call('周敏', codes.queryChildTopics, {
    vars: { idCode: (await roomOf('秋季新品发布会')).idCode, ...page },
  })
  const inside = await add(group!, '灯光')
  for (const { idCode } of [(await projectOf('周敏', inside))!, inside]) {
    const tasks = await call('周敏', codes.queryTopEvents, { vars: { idCode, ...page } })
    expect(tasks).toHaveLength(3)
    expect(tasks[0]).toMatchObject({ title: '产品体验区搭建', members: [{}, { name: '赵一帆' }] })
  }

  expect(await projectOf('孙浩然', await add(await roomOf('2027 年度预算'), '核算'))).toBeUndefined()
  const purchase = { idCode: demoId(codes.TopicClass.Topic, '采购与供应') }
  expect(await projectOf('周敏', await add(purchase, '询价'))).toBeUndefined()
})
