import { expect, onTestFinished, test } from 'vitest'
import { addComment, saveComment } from '@/model/comments'
import { EventClass, Visibility } from '@/model/eventClasses'
import { getEventSelf } from '@/model/eventCodes'
import { beginUpload, endUpload } from '@/model/files'
import { FinanceClass, prepareEntry, saveEntry } from '@/model/finance'
import { addNoticeContent, cancelMessages, pullTopic, sendMessage } from '@/model/messages'
import { getMyQuota, getProjectFiles } from '@/model/quota'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { globalSettings } from '../../settings'
import { startTeam, type Name } from '../../testTeam'
import { addContent } from '../events/write'

const team = startTeam()
const { call } = team
const object = { idCode: demoId(EventClass.Event, '秋季新品发布会') }

async function upload(filename: string, content: { idCode: string }) {
  const { idCode, url } = await call('周敏', beginUpload, { vars: { object: { filename, size: 3, content } } })
  await fetch(new URL(url, team.url), { method: 'PUT', headers: { 'Sorvik-Token': team.tokenOf('周敏') }, body: 'pdf' })
  return call('周敏', endUpload, { vars: { object: { idCode } } })
}

test('a project shows the files of everything in it, found by a part of their names', async () => {
  const { attachments } = await call('周敏', getProjectFiles, { object, vars: { offset: 0 } })
  expect(new Set(attachments.map(({ bizObject }) => bizObject!.title)).size).toBeGreaterThan(1)
  const [{ filename = '' } = {}] = attachments
  const found = await call('周敏', getProjectFiles, { object, vars: { keyword: filename.slice(1, 4), offset: 0 } })
  expect(found.attachments.map(file => file.filename)).toContain(filename)
  const none = await call('周敏', getProjectFiles, { object, vars: { keyword: "'%", offset: 0 } })
  expect(none.attachments).toEqual([])

  // so does a task with what stands below it
  const holders = [...new Set(attachments.map(({ bizObject }) => bizObject!.idCode))]
  const below = holders.find(idCode => idCode !== object.idCode)!
  const [task] = team.server.db.all<{ idCode: string }>(
    'SELECT idCode FROM events WHERE parent = ? AND idCode <> ?',
    object.idCode,
    below,
  )
  team.server.db.run('UPDATE events SET parent = ? WHERE idCode = ?', task!.idCode, below)
  const inTask = await call('周敏', getProjectFiles, { object: task, vars: { offset: 0 } })
  expect(inTask.attachments.map(({ bizObject }) => bizObject!.idCode)).toContain(below)
})

test('so it does those that were sent in its rooms, to whoever can read them there', async () => {
  const send = async (filename: string, to: Name[] = []) => {
    const content = await call('周敏', addNoticeContent)
    const file = await upload(filename, content)
    const said = { ...content, text: '', links: [], attachments: [file], relatedTos: [] }
    const receivers = to.map(name => ({ idCode: personId(name) }))
    return call('周敏', sendMessage, { object: room, vars: { receivers, isPrivate: !!to.length, content: said } })
  }
  const room = (await call('周敏', pullTopic, { object }))!
  await send('传阅.pdf')
  await send('传阅给李.pdf', ['李晓明'])
  const recalled = await send('传阅撤回.pdf')
  await call('周敏', cancelMessages, { vars: { messageList: [recalled] } })
  const seen = async (name: Name) =>
    (await call(name, getProjectFiles, { object, vars: { keyword: '传阅', offset: 0 } })).attachments
      .map(({ filename }) => filename)
      .sort()
  expect(await seen('李晓明')).toEqual(['传阅.pdf', '传阅给李.pdf'])
  expect(await seen('何佳怡')).toEqual(['传阅.pdf'])
})

test('so it does those of comments and expenses, to whoever sees them, and they take up nobody’s space', async () => {
  const { rest } = await call('周敏', getMyQuota)
  const { content: text } = await call('周敏', getEventSelf, { object })
  const write = async (filename: string, visible = {}) => {
    const comment = await call('周敏', addComment, {
      vars: { object: { target: { idCode: text!.idCode! }, ...visible } },
    })
    const file = await upload(filename, comment)
    await call('周敏', saveComment, { vars: { object: { idCode: comment.idCode, text: '', attachments: [file] } } })
  }
  await write('附注.pdf')
  await write('附注给李.pdf', { isPrivate: Visibility.WhiteList, whiteList: [{ idCode: personId('李晓明') }] })
  const made = { event: object.idCode, kind: FinanceClass.Content, creator: personId('周敏') }
  const finance = addContent(team.server, made)
  const entry = await call('周敏', prepareEntry, { vars: { object: { idCode: finance.content } } })
  await upload('附注发票.pdf', entry)
  const names = async (name: Name) =>
    (await call(name, getProjectFiles, { object, vars: { keyword: '附注', offset: 0 } })).attachments
      .map(({ filename }) => filename)
      .sort()
  expect(await names('李晓明')).toEqual(['附注.pdf', '附注给李.pdf'])
  const vars = { object: entry, value: 5, isPay: true, createTime: new Date().toISOString() }
  await call('周敏', saveEntry, { vars: vars as never })
  expect(await names('何佳怡')).toEqual(['附注.pdf', '附注发票.pdf'])
  expect((await call('周敏', getMyQuota)).rest).toBe(rest)
})

test("a user's space holds what lies in his projects", async () => {
  const { total, rest, items } = await call('周敏', getMyQuota)
  expect(items.map(({ title }) => title)).toContain('秋季新品发布会')
  expect(total - rest).toBe(items.reduce((sum, { used }) => sum + used, 0))
})

test('a file that is larger than announced finds no place where there is none', async () => {
  const usual = globalSettings.quotaSize
  onTestFinished(() => void (globalSettings.quotaSize = usual))
  const { total, rest } = await call('周敏', getMyQuota)
  globalSettings.quotaSize = (total - rest + 10) / 1024 ** 3
  const { content } = await call('周敏', getEventSelf, { object })
  const store = async (body: string) => {
    const { idCode, url } = await call('周敏', beginUpload, {
      vars: { object: { filename: 'a.txt', size: 1, content } },
    })
    await fetch(new URL(url, team.url), { method: 'PUT', headers: { 'Sorvik-Token': team.tokenOf('周敏') }, body })
    return call('周敏', endUpload, { vars: { object: { idCode } } })
  }
  await expect(store('eleven bytes')).rejects.toThrow('存储空间不足')
  await store('fits')
})
