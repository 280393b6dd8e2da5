import { expect, test } from 'vitest'
import { bff } from '@/model/codes'
import { createContract } from '@/model/contracts'
import { EventClass } from '@/model/eventClasses'
import { getEventContentLinks } from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import * as codes from '@/model/votes'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'

const team = startTeam()
const { call } = team
const event = (title: string) => ({ idCode: demoId(EventClass.Event, title) })
const addVote = bff<void, ContentLink>('kelbo.base.settings.bff.content.addVote')

/** A vote of 李晓明's project; 何佳怡 takes no part in it. */
async function newVote(...texts: string[]) {
  const { content } = await call('李晓明', addVote, { object: event('城南门店翻新') })
  const vote = { idCode: content!.idCode }
  const options: { idCode: string }[] = []
  for (const text of texts) options.push(await call('李晓明', codes.addOption, { vars: { vote, text } }))
  return { vote, options }
}
const start = (vote: { idCode: string }, more = {}) => call('李晓明', codes.startVote, { vars: { vote, ...more } })
const see = (name: Name, vote: { idCode: string }) => call(name, codes.getVote, { object: vote, vars: vote })
async function choose(name: Name, vote: { idCode: string }, ...options: { idCode: string }[]) {
  const record = await call(name, codes.addRecord, { vars: { vote, user: { idCode: personId('周敏') } } })
  await call(name, codes.recordVote, { vars: { object: record, options } })
  return record
}
const counts = async (name: Name, vote: { idCode: string }) =>
  (await see(name, vote)).options!.map(({ voteCount }) => voteCount)

test('everybody has one voice, whoever the call names, and may change his mind', async () => {
  const { vote, options } = await newVote('红', '蓝')
  await expect(choose('赵一帆', vote, options[0]!)).rejects.toThrow('投票还没有开始')
  await start(vote)
  await choose('赵一帆', vote, options[0]!)
  await choose('赵一帆', vote, options[1]!)
  const record = await choose('孙浩然', vote, options[1]!)
  expect(await counts('李晓明', vote)).toEqual([0, 2])
  expect((await see('李晓明', vote)).records!.map(({ user }) => user!.name).sort()).toEqual(['孙浩然', '赵一帆'])

  await expect(call('赵一帆', codes.recordVote, { vars: { object: record, options: [options[0]!] } })).rejects.toThrow(
    '只能提交自己的投票',
  )
  await expect(choose('赵一帆', vote, ...options)).rejects.toThrow('只能选择一个选项')
  await expect(choose('何佳怡', vote, options[0]!)).rejects.toThrow('没有权限')
  await choose('孙浩然', vote)
  expect(await counts('李晓明', vote)).toEqual([0, 1])
})

test('who voted unnamed stays unnamed, also when the vote starts again with names', async () => {
  const { vote, options } = await newVote('是', '否')
  await start(vote, { anonymous: true })
  await choose('赵一帆', vote, options[0]!)
  await start(vote, { anonymous: false })
  const seen = await see('李晓明', vote)
  expect(seen).toMatchObject({ chosen: '', options: [{ voteCount: 1 }, { voteCount: 0 }] })
  expect(JSON.stringify(seen.records)).not.toContain(personId('赵一帆'))
  // he himself finds his choice when he votes again
  expect((await see('赵一帆', vote)).chosen).toBe(options[0]!.idCode)
})

test('visitors of a public event vote, and see the counts when these are public', async () => {
  const { vote, options } = await newVote('是', '否')
  await start(vote)
  team.server.db.run('UPDATE events SET public = 1 WHERE idCode = ?', event('城南门店翻新').idCode)
  await choose('何佳怡', vote, options[0]!)
  expect(await see('何佳怡', vote)).toMatchObject({ hidesResult: true, records: [] })
  expect(await counts('何佳怡', vote)).toEqual([undefined, undefined])
  expect(await counts('李晓明', vote)).toEqual([1, 0])
  const snapshot = await call('李晓明', createContract, { object: event('城南门店翻新') })
  const { contentLinks } = await call('李晓明', getEventContentLinks, { object: snapshot })
  const frozen = contentLinks
    .filter(({ contentClassCode }) => contentClassCode === codes.VoteClass.Vote)
    .at(-1)!.content
  expect(frozen).toMatchObject({ data: { hidesResult: true, records: [] } })
  await start(vote, { publicResult: true })
  expect(await counts('何佳怡', vote)).toEqual([1, 0])
  await expect(call('何佳怡', codes.updateOption, { vars: { object: options[0]!, text: '改' } })).rejects.toThrow(
    '没有权限',
  )
})

test('a vote keeps one option and starts with a text', async () => {
  const { vote, options } = await newVote(' ', '')
  await expect(start(vote)).rejects.toThrow('请填写至少一个选项')
  const remove = (object: { idCode: string }) => call('李晓明', codes.removeOption, { object, vars: { object } })
  await remove(options[0]!)
  await expect(remove(options[1]!)).rejects.toThrow('至少保留一个选项')
})
