/*
 * Gives a task's content one comment in the records, then walks a phone to it and logs what two
 * shots return, before and after its comments are opened.
 */
import { test } from 'vitest'
import { newIdCode } from '../src/model/objects'
import { personId } from '../server/demo/people'
import { front, openPhone, records, shot, signIn, tap } from './harness'

test('lists look', async () => {
  // The comment is attached to the task's title content, whose id is looked up here.
  const { titleContent } = records().get<{ titleContent: string }>(`SELECT titleContent FROM events WHERE title = '移动端视觉稿'`)!
  records().run(
    'INSERT INTO comments (idCode, target, creator, createTime, said, data) VALUES (?, ?, ?, ?, 1, ?)',
    newIdCode('morvane.platform.comment.commentContent'), titleContent, personId('何佳怡'), Date.now(), JSON.stringify({ text: '颜色再浅一点' }),
  )
  // The number of comments is kept as text inside the saved data, apart from the comments
  // themselves, so it is raised from 0 to 1 by hand to match the row inserted above.
  records().run(`UPDATE contentLinks SET data = replace(data, '"_commentCount":0', '"_commentCount":1') WHERE data LIKE '%移动端视觉稿%'`)
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '官网与小程序改版')
  await phone.waitForTimeout(1500)
  await tap(phone, '已签约')
  await phone.waitForTimeout(2000)
  await tap(phone, '王雨桐 发起')
  await phone.waitForTimeout(2000)
  await front(phone).getByText('移动端视觉稿').first().tap()
  await phone.waitForTimeout(1000)
  console.log(await shot(phone, 'lists snap 1'))
  await front(phone).getByText('移动端视觉稿').first().scrollIntoViewIfNeeded()
  await front(phone).getByText('评论(').last().tap()
  await phone.waitForTimeout(1000)
  console.log(await shot(phone, 'lists snap 2'))
}, 60000)
