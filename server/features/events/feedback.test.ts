import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/feedback'
import { demoId } from '../../demo/ids'
import { startTeam } from '../../testTeam'

const team = startTeam()
const { call } = team
const event = (title: string) => ({ idCode: demoId(EventClass.Event, title) })
const sent = () => team.server.db.all<{ title: string; topic: string }>('SELECT * FROM feedbacks WHERE sent = 1')

test('a complaint is about an event that its author sees, and nobody else touches it', async () => {
  const note = await call('何佳怡', codes.addReport, { vars: { object: {} } })
  const send = (object: object, text: string) =>
    call('何佳怡', codes.sendReport, { object, vars: { object: { ...note, text, title: text } } })
  await expect(send(event('城南门店翻新'), '太吵')).rejects.toThrow('事项不存在')
  await expect(send(event('秋季新品发布会'), ' ')).rejects.toThrow('请输入反馈内容')
  await expect(call('周敏', codes.deleteFeedback, { object: note })).rejects.toThrow('反馈不存在')
  await send(event('秋季新品发布会'), '太吵')
  expect(sent()).toMatchObject([{ title: '太吵', topic: event('秋季新品发布会').idCode }])
})
