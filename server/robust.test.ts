import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { draftCodes } from '@/model/aiDrafts'
import { createImageCode, modifyUser } from '@/model/auth'
import { EventClass } from '@/model/eventClasses'
import {
  getEventContentLinks,
  getEventDetail,
  saveEventContent,
  setEventTitle,
  setTimeSection,
} from '@/model/eventCodes'
import { eventListUnfinished } from '@/model/home'
import { copyEvents } from '@/model/moving'
import { readPage } from '@/model/objectLinks'
import { getBeingId } from '@/model/objects'
import { invitePhones } from '@/model/partners'
import * as schedules from '@/model/schedules'
import { writeRich } from '@/model/richText'
import { Most } from '@/model/sizes'
import { answerCodes, type AnyCode } from './answers'
import { DAY, midnight } from './days'
import { demoId } from './demo/ids'
import { personId } from './demo/people'
import { writeDueReports } from './features/ai/reports'
import { sendDueReminders } from './features/chat/reminders'
import { addEvent } from './features/events/write'
import { pageReader } from './pageReader'
import { startTeam, type Name } from './testTeam'
import { workOf } from './testWork'
import { userOf } from './users'

const team = startTeam()
const { call } = team
const iso = (time: number) => new Date(time).toISOString()
const launch = { idCode: demoId(EventClass.Event, '秋季新品发布会') }

const dayOf = (name: Name) =>
  call(name, schedules.getRepeatSchedules, {
    vars: { beginDate: iso(midnight()), endDate: iso(midnight(1)), ownerIdCode: personId(name) },
  })

const eventsBelow = (idCode: string) =>
  team.server.db.all('SELECT 1 FROM events WHERE root = ?1 AND idCode <> ?1', idCode).length

/** Somebody else finds his projects, an event and his day as quickly as ever: now, and after a restart. */
async function othersGoOn() {
  for (const isAgain of [false, true]) {
    if (isAgain) await team.restart()
    const work = await workOf(async () => {
      expect(await call('周敏', eventListUnfinished, { vars: { from: 0, size: 10 } })).not.toHaveLength(0)
      expect(await call('周敏', getEventDetail, { object: launch })).toMatchObject(launch)
      expect((await dayOf('周敏')).length).toBeGreaterThan(0)
      const due = Date.now()
      await sendDueReminders(team.server, due - 60_000)
      await sendDueReminders(team.server, due)
    })
    expect(work).toBeLessThan(1000)
  }
}

test('whatever a call holds, it is answered readably and soon', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => void vi.restoreAllMocks())
  const long = 'x'.repeat(20_000)
  const wrong = { title: {}, text: [], name: 3, users: 5, members: 'x', list: 5 }
  const conditions = [{}, { vars: { ...wrong, idCode: long, object: 5, phone: long }, object: { idCode: long } }]
  const unread: string[] = []
  // whose answer is a picture
  const codes = answerCodes().filter(code => code !== createImageCode)
  for (const code of codes) {
    const answered = async () => {
      for (const condition of conditions)
        await call('何佳怡', code as AnyCode, condition).catch(({ message }: Error) => {
          if (!/\p{Script=Han}/u.test(message)) unread.push(`${code}: ${message}`)
        })
    }
    if ((await workOf(answered)) > 2000) unread.push(`${code}: too slow`)
  }
  expect(unread).toEqual([])
}, 300_000)

test('a date that nobody foresaw costs nobody else his calendar or his reminders', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => log.mockRestore())
  const { db } = team.server
  const [printer] = (await dayOf('周敏')).filter(({ title }) => title === '与印厂核对邀请函交期和烫金工艺')
  const { title, startTime, endTime } = printer!
  const remind = (interval: number) =>
    call('周敏', schedules.setSchedule, {
      object: printer,
      vars: { title, startTime, endTime, remind: true, interval },
    })
  await expect(remind(-9e18)).rejects.toThrow('数字过大')
  await expect(remind(-9e15)).rejects.toThrow('提醒时间不正确')
  await remind(0)
  // one that an earlier server took, and one that can't be read at all
  const stored = demoId(EventClass.Event, '年度供应商评审')
  const broken = (await call('何佳怡', schedules.newMemo, { vars: { startDate: startTime!.slice(0, 10) } })).idCode
  db.insert(
    'eventReminders',
    { user: personId('周敏'), event: stored!, interval: -9_000_000_000_000_000_000n },
    'replace',
  )
  db.run("UPDATE events SET repeatRule = 'x', startTime = ? WHERE idCode = ?", startTime!, broken)
  db.insert('eventReminders', { user: personId('何佳怡'), event: broken, interval: 0 }, 'replace')

  const due = Date.parse(startTime!)
  await sendDueReminders(team.server, due - 60_000)
  await sendDueReminders(team.server, due)
  await writeDueReports(team.server, due)
  const heard = db.all<{ user: string }>("SELECT user FROM notices WHERE title LIKE '日程提醒%'")
  expect(heard).toContainEqual({ user: personId('周敏') })
  await othersGoOn()
})

test('a date outside of any calendar is refused, and one that is stored already stands in nobody’s way', async () => {
  const today = new Date(midnight() + DAY / 2).toISOString().slice(0, 10)
  const memo = await call('周敏', schedules.newMemo, { vars: { startDate: today } })
  const { contentLinks } = await call('周敏', getEventContentLinks, { object: memo })
  const object = { idCode: contentLinks[0]!.content!.idCode! }
  const rules = { ...object, startDate: today, endDate: today, startTime: 600, duration: 30, repeatUnit: 1 }
  await call('周敏', setTimeSection, { object, vars: rules as never })
  const far = { ...object, endDate: today, startTime: -1, endTime: 660 }
  const begin = (startDate: string) =>
    call('周敏', schedules.setScheduleContent, { object, vars: { ...far, startDate } as never })
  await expect(begin('-271800-01-01')).rejects.toThrow('时间不正确')
  const vars = { title: '很久以后', startTime: null, endTime: '+275760-09-13T00:00:00.000Z', remind: false }
  await expect(call('周敏', schedules.setSchedule, { object: memo, vars })).rejects.toThrow('时间不正确')
  const ever = { beginDate: '0001-01-01T00:00:00.000Z', endDate: '9999-01-01T00:00:00.000Z' }
  await expect(call('周敏', schedules.myScheduleList, { vars: { ...ever, idCode: '' } })).rejects.toThrow('一年')
  team.server.db.run("UPDATE events SET startTime = '-271799-12-31T16:00:00.000Z' WHERE idCode = ?", memo.idCode)
  await othersGoOn()
})

test('a date that repeats and has nothing but an end still reminds', async () => {
  const today = new Date(midnight() + DAY / 2).toISOString().slice(0, 10)
  const memo = await call('孙浩然', schedules.newMemo, { vars: { startDate: today } })
  await call('孙浩然', setEventTitle, { object: { ...memo, title: '收表' } })
  const { content } = team.server.db.get<{ content: string }>(
    'SELECT content FROM contentLinks WHERE event = ?',
    memo.idCode,
  )!
  const object = { idCode: content }
  const rules = { idCode: content, startDate: today, endDate: today, startTime: 600, duration: 30 }
  await call('孙浩然', setTimeSection, { object, vars: { ...rules, repeatUnit: 1, remind: true } })
  const vars = { ...object, startDate: '', endDate: today, startTime: -1, endTime: 660 }
  await call('孙浩然', schedules.setScheduleContent, { object, vars })
  const tomorrow = midnight(1) + 11 * 3_600_000
  await sendDueReminders(team.server, tomorrow - 60_000)
  await sendDueReminders(team.server, tomorrow)
  const heard = team.server.db.all<{ title: string }>("SELECT title FROM notices WHERE title LIKE '日程提醒%收表'")
  expect(heard).toHaveLength(1)
})

test('nobody holds up the others by what is too long, too many or too deep', async () => {
  const numbers = Array.from({ length: Most.people + 1 }, (_, n) => `138${String(n).padStart(8, '0')}`)
  await expect(call('何佳怡', invitePhones, { vars: { phoneList: numbers } })).rejects.toThrow('一次最多')
  const invited = workOf(() => call('何佳怡', invitePhones, { vars: { phoneList: numbers.slice(1) } }))
  expect(await invited).toBeLessThan(4000)
  const object = { ...launch, title: '长'.repeat(Most.line + 1) }
  await expect(call('周敏', setEventTitle, { object })).rejects.toThrow('标题不能超过')

  // a draft of blanks, and a question of a whole book
  const { idCode } = await call('周敏', draftCodes.wbs.genContext, { object: launch, vars: {} })
  const draft = { object: { idCode }, vars: { resultMd: `- 一${' '.repeat(400_000)}.` } }
  expect(await workOf(() => call('周敏', draftCodes.wbs.apply, draft as never).catch(() => {}))).toBeLessThan(2000)
  const ask = (content: string) =>
    fetch(new URL('/h5/ai/assistant/v3/chat', team.url), {
      method: 'POST',
      headers: { 'Sorvik-Token': team.tokenOf('周敏') },
      body: JSON.stringify({
        user_id: getBeingId(personId('周敏')),
        additional_messages: [{ content: JSON.stringify([{ content }]) }],
      }),
    })
  expect(
    await workOf(async () => {
      const answer = await ask('怎样把任务交给人'.repeat(5000))
      await answer.body?.cancel()
    }),
  ).toBeLessThan(2000)
  expect(await (await ask('x'.repeat(33 * 1024 * 1024))).text()).toContain('内容过大')
  const headers = { 'Sorvik-Token': team.tokenOf('周敏') }
  const halfAsked = await fetch(new URL('/h5/ai/assistant/v3/chat', team.url), { method: 'POST', headers, body: '{' })
  expect([halfAsked.status, await halfAsked.text()]).toEqual([200, expect.stringContaining('请重试')])

  // a task below a task below a task
  const creator = personId('何佳怡')
  const add = (title: string, parent?: ReturnType<typeof addEvent>) =>
    addEvent(team.server, { purpose: EventClass.Task, title, creator, tenant: creator, parent })
  let deepest = add('0')
  for (let depth = 1; depth < Most.depth; depth++) deepest = add(String(depth), deepest)
  expect(() => add('deeper', deepest)).toThrow('最多')

  // one project over and over
  const copyList = Array.from({ length: Most.people + 1 }, () => launch)
  const copies = { target: { idCode: deepest.idCode }, copyList }
  await expect(call('何佳怡', copyEvents, copies)).rejects.toThrow('一次最多')
  const shop = demoId(EventClass.Event, '城南门店翻新')
  const before = eventsBelow(shop)
  const often = { target: { idCode: shop }, copyList: copyList.slice(1) }
  expect(await workOf(() => call('周敏', copyEvents, often))).toBeLessThan(2000)
  expect(eventsBelow(shop) - before).toBe(eventsBelow(launch.idCode) + 1)
  await othersGoOn()
})

test('what nobody sees in a name or a title neither ends it nor turns round the words beside it', async () => {
  await expect(call('李晓明', modifyUser, { vars: { name: '\u0000' } })).rejects.toThrow('名称不能为空')
  await call('李晓明', modifyUser, { vars: { name: '\u202e李\u2067晓明' } })
  expect(userOf(team.server, personId('李晓明'))?.name).toBe('李晓明')
  const title = '秋季\t\u0000发布会\u202e'
  // one from before can still be changed by whoever has read it
  team.server.db.run('UPDATE events SET title = ? WHERE idCode = ?', '\u202e旧', launch.idCode)
  await call('周敏', saveEventContent, { object: launch, vars: { title, _base: { title: '\u202e旧' } } })
  expect(await call('周敏', getEventDetail, { object: launch })).toMatchObject({ title: '秋季\t发布会' })
})

test('a text brings no picture along, and may keep the one that it has', async () => {
  const textWith = (picture: string, words = '') => {
    const src = `data:image/png;base64,${picture}`
    const delta = { ops: [{ insert: { image: src } }, { insert: `${words}\n` }] }
    return writeRich({ delta, content: `<p><img src="${src}">${words}</p>`, text: words })
  }
  const save = (text: string) => call('周敏', saveEventContent, { object: launch, vars: { content: { text } } })
  await expect(save(textWith('bmV3'))).rejects.toThrow('作为附件')
  team.server.db.run(
    'UPDATE events SET more = ? WHERE idCode = ?',
    JSON.stringify({ text: textWith('b2xk') }),
    launch.idCode,
  )
  await save(textWith('b2xk', '说明'))
  await expect(save(textWith('bmV3'))).rejects.toThrow('作为附件')
})

test('odd addresses are refused', async () => {
  expect((await fetch(new URL('/kelbo/h5/%', team.url))).status).toBe(404)
  const site = createServer((_, answer) => answer.writeHead(302, { location: 'http://[' }).end())
  await new Promise<void>(ready => site.listen(0, ready))
  pageReader.mayLeadInside = true
  onTestFinished(() => {
    pageReader.mayLeadInside = false
    site.close()
  })
  const url = `http://localhost:${(site.address() as AddressInfo).port}`
  await expect(call('周敏', readPage, { vars: { url } })).rejects.toThrow('网页无法访问')
  await othersGoOn()
})
