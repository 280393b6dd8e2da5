import { expect, test } from 'vitest'
import { addComment, saveComment } from '@/model/comments'
import { EventClass } from '@/model/eventClasses'
import {
  addResult,
  deleteResult,
  getEventSelf,
  queryLinkMessages,
  queryResult,
  queryResults,
  saveResult,
  saveTitleLinks,
} from '@/model/eventCodes'
import { richOf } from '@/model/richText'
import { demoId } from '../../demo/ids'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()

test('a result says that others have talked about it until the user has read that', async () => {
  const manual = { idCode: demoId(EventClass.Event, '客户服务手册 2.0') }
  const result = async (name: Name) => (await call(name, queryResults, { vars: manual }))[0]!.contentLinks[0]!
  const { idCode, content } = await result('周敏')
  expect((await result('周敏')).hasNewMessage).toBe(false)

  const object = await call('何佳怡', addComment, { vars: { object: { target: { idCode: content!.idCode } } } })
  await call('何佳怡', saveComment, { vars: { object: { ...object, text: '第三章还缺截图' } } })
  expect([(await result('周敏')).hasNewMessage, (await result('何佳怡')).hasNewMessage]).toEqual([true, false])

  const messages = await call('周敏', queryLinkMessages, { vars: { idCode } })
  expect(messages.map(({ text }) => text)).toEqual(['第三章还缺截图'])
  expect((await result('周敏')).hasNewMessage).toBe(false)
})

test('a result that somebody was offered goes only as long as nobody has used it', async () => {
  const object = { idCode: demoId(EventClass.Event, '客户服务手册 2.0') }
  const results = async () => (await call('周敏', queryResults, { vars: object }))[0]!.contentLinks
  const offer = async () => {
    const { focusId } = await call('周敏', addResult, { object, vars: { title: '成果' } })
    return (await results()).find(({ idCode }) => idCode === focusId)!
  }
  const giveUp = async ({ idCode }: { idCode: string }) => {
    await call('周敏', deleteResult, { object: { idCode }, vars: { ifEmpty: true } })
    return (await results()).some(link => link.idCode === idCode)
  }
  expect(await giveUp(await offer())).toBe(false)

  const written = await offer()
  const text = { idCode: written.content!.idCode!, text: richOf('目录') }
  await call('何佳怡', saveResult, { vars: { object: text } })
  const discussed = await offer()
  const target = { idCode: discussed.content!.idCode }
  const comment = await call('何佳怡', addComment, { vars: { object: { target } } })
  await call('何佳怡', saveComment, { vars: { object: { ...comment, text: '这里放目录' } } })
  expect([await giveUp(written), await giveUp(discussed)]).toEqual([true, true])
})

test('the text of an event is read like a result, by whoever may see it', async () => {
  const launch = { idCode: demoId(EventClass.Event, '2027 年度预算') }
  const { idCode } = (await call('周敏', getEventSelf, { object: launch })).content!
  const links = [{ idCode: 'link', src: 'https://vantrel.example' }]
  await call('周敏', saveTitleLinks, { vars: { object: { idCode: idCode!, links: [null as never, ...links] } } })
  expect(await call('周敏', queryResult, { vars: { idCode: idCode! } })).toMatchObject([{ idCode, links }])
  await expect(call('孙浩然', queryResult, { vars: { idCode: idCode! } })).rejects.toThrow('没有权限')

  // begun before the first one was there
  const mine = [{ idCode: 'mine', src: 'https://vantrel.example/mine' }]
  await call('周敏', saveTitleLinks, { vars: { object: { idCode: idCode!, links: mine }, _base: { links: [] } } })
  expect(await call('周敏', queryResult, { vars: { idCode: idCode! } })).toMatchObject([{ links: [...mine, ...links] }])
})
