import { expect, test } from 'vitest'
import * as codes from '@/model/comments'
import { EventClass, Visibility } from '@/model/eventClasses'
import { getEventSelf, publishEvent, setEventSettings } from '@/model/eventCodes'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const project = { idCode: demoId(EventClass.Event, '城南门店翻新') }

const content = async () => ({
  idCode: (await call('李晓明', getEventSelf, { object: project })).content!.idCode,
})
const seen = async (name: Name, object: object) =>
  (await call(name, codes.listComments, { object })).map(({ text }) => text)
const save = (name: Name, object: object, text: string) =>
  call(name, codes.saveComment, { vars: { object: { ...object, text } } })

async function say(name: Name, text: string, visible = {}) {
  const object = await call(name, codes.addComment, { vars: { object: { target: await content(), ...visible } } })
  await save(name, object, text)
  return object
}
async function answerTo(name: Name, ref: { idCode: string }, text: string, visible = {}) {
  const object = await call(name, codes.addReply, { vars: { object: { ref, ...visible } } })
  await save(name, object, text)
  return object
}

test('a comment is seen once it was said, by those whom it is for', async () => {
  const target = await content()
  const before = (await seen('赵一帆', target)).length
  const draft = await call('李晓明', codes.addComment, { vars: { object: { target } } })
  expect(await seen('赵一帆', target)).toHaveLength(before)
  await expect(save('李晓明', draft, ' ')).rejects.toThrow('请输入评论内容')
  await save('李晓明', draft, '地砖到了')

  const some = { isPrivate: Visibility.WhiteList, whiteList: [{ idCode: personId('赵一帆') }] }
  const hint = await say('李晓明', '只给一帆', some)
  await answerTo('赵一帆', hint, '收到', some)
  await say('李晓明', '给自己', { isPrivate: Visibility.Private })
  expect((await seen('李晓明', target)).slice(before)).toEqual(['地砖到了', '只给一帆', '收到', '给自己'])
  expect((await seen('赵一帆', target)).slice(before)).toEqual(['地砖到了', '只给一帆', '收到'])
  expect((await seen('周敏', target)).slice(before)).toEqual(['地砖到了'])
  expect((await call('周敏', codes.countComments, { object: target })).count).toBe(before + 1)
  await expect(answerTo('周敏', hint, '我也想看')).rejects.toThrow('评论不存在')
})

test('its author changes it, and the owner of the event may take it away', async () => {
  const mine = await say('赵一帆', '周五能完工吗')
  const reply = await answerTo('李晓明', mine, '能')
  await expect(save('李晓明', mine, '能')).rejects.toThrow('只能修改自己的评论')
  await expect(call('周敏', codes.deleteComment, { object: mine })).rejects.toThrow('只能删除自己的评论')
  await call('李晓明', codes.deleteComment, { object: mine })
  expect(await seen('赵一帆', await content())).not.toContain('周五能完工吗')
  const left = await call('赵一帆', codes.listComments, { object: await content() })
  expect(left.find(({ idCode }) => idCode === reply.idCode)!.refName).toBe('赵一帆')
})

test('who only reads an event comments where it lets everybody', async () => {
  await expect(say('何佳怡', '你好')).rejects.toThrow('事项不存在或没有权限查看')
  await call('李晓明', publishEvent, { object: project })
  await say('何佳怡', '好看')
  await call('李晓明', setEventSettings, { object: project, vars: { settings: { allowComment: false } } })
  await expect(say('何佳怡', '真好看')).rejects.toThrow('此事项不允许评论')
  await say('赵一帆', '谢谢')
})
