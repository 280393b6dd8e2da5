/*
 * Checks posts from both sides: readers find them by their words, and whoever runs the team can
 * withdraw and republish them. The tests share one server, and the second finds its post by the
 * title, which the first leaves as it was.
 */
import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { getEventSelf } from '@/model/eventCodes'
import { postEvent, searchPosts, unpostEvent } from '@/model/knowledge'
import { queryNotices, TopicClass } from '@/model/messages'
import { richOf } from '@/model/richText'
import { demoId } from '../../demo/ids'
import { serviceTeam } from '../../demo/services'
import { startTeam } from '../../testTeam'

const team = startTeam()
const { call } = team

test('posts are searched by what they say, however that is stored', async () => {
  const found = async (keyword: string) =>
    (await call('孙浩然', searchPosts, { vars: { offset: 0, limit: 10, keyword, teamIdCode: serviceTeam } })).length
  team.server.db.run(
    'UPDATE events SET more = ? WHERE title = ?',
    JSON.stringify({ text: richOf('带 LED 灯带') }),
    '新到 40 套轨道射灯',
  )
  // The first word is in the title and the second in the text, whatever its case. The other three
  // belong to the way text is stored and must find nothing.
  expect(await Promise.all(['射灯', 'led', 'content', 'text', '<p>'].map(found))).toEqual([1, 1, 0, 0, 0])
})

test('whoever runs a knowledge team takes a post back and publishes it again', async () => {
  const posts = () =>
    call('孙浩然', searchPosts, { vars: { offset: 0, limit: 10, keyword: '射灯', teamIdCode: serviceTeam } })
  const [object] = await posts()
  // The post is open to readers, but that gives nobody the right to withdraw it.
  await expect(call('周敏', unpostEvent, { object })).rejects.toThrow('没有权限')
  await call('赵一帆', unpostEvent, { object })
  expect(await posts()).toEqual([])
  // Taken back, it is a project again, and the follower who could find it a moment ago can't even
  // open it.
  await expect(call('孙浩然', getEventSelf, { object })).rejects.toThrow('没有权限')
  await call('赵一帆', postEvent, { object })
  expect(await posts()).toHaveLength(1)
  // its followers hear of it from the team itself
  const [notice] = await call('李晓明', queryNotices, { vars: { from: 0, size: 1 } })
  expect(notice).toMatchObject({
    message: { creator: { idCode: serviceTeam }, content: { relatedTos: [{ idCode: object!.idCode }] } },
    topic: { classCodes: expect.arrayContaining([TopicClass.Knowledge]) as unknown },
  })

  // Running a knowledge team doesn't extend to this event, so the same person is refused here.
  const own = { idCode: demoId(EventClass.Event, '仓库盘点与条码更换') }
  await expect(call('赵一帆', postEvent, { object: own })).rejects.toThrow('没有权限')
})
