import { expect, test } from 'vitest'
import * as approvals from '@/model/approvals'
import { addExecutors } from '@/model/audits'
import { bff } from '@/model/codes'
import * as finance from '@/model/finance'
import { MemberClass, Visibility } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { searchEvents, todoUnfinished } from '@/model/home'
import * as members from '@/model/members'
import { moveEvent } from '@/model/moving'
import { getInboxes, pullSystemTopic, queryNotices } from '@/model/messages'
import { getVote, startVote, addOption } from '@/model/votes'
import { personId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'
import { inviteTo, setMember } from './write'

const team = startTeam()
const { call } = team
const user = (name: Name) => ({ user: { idCode: personId(name) } })
const add = (what: string) => bff<void, ContentLink>(`kelbo.base.settings.bff.content.add${what}`)
const WORD = '三层'

interface Level {
  idCode: string
  /** the list in which the next one stands */
  list: ContentLink
  vote: { idCode: string }
}

/** A project of 李晓明's with a task, and a task below that; each with a vote. */
async function levels() {
  const found: Level[] = []
  for (let { idCode } = await call('李晓明', codes.newEvent, { vars: {} }); ;) {
    const object = { idCode }
    await call('李晓明', codes.setEventTitle, { object: { ...object, title: `${WORD} ${found.length}` } })
    const vote = (await call('李晓明', add('Vote'), { object })).content!
    await call('李晓明', addOption, { vars: { vote, text: '好' } })
    await call('李晓明', startVote, { vars: { vote } })
    const list = await call('李晓明', add('SubEventList'), { object })
    found.push({ idCode, list, vote })
    if (found.length === 3) return found as [Level, Level, Level]
    const item = await call('李晓明', codes.addSubEventItem, { object: list.content, vars: { title: '' } as never })
    idCode = item.event!.idCode
  }
}

async function ways(name: Name, { idCode, vote }: Level) {
  const object = { idCode }
  const may = (asked: Promise<unknown>) =>
    asked.then(
      answer => answer !== false,
      () => false,
    )
  const found = await call(name, searchEvents, { vars: { searchText: WORD, offset: 0 } })
  const open = {
    opens: await may(call(name, codes.getEventSelf, { object })),
    finds: found.some(one => one.idCode === idCode),
    counts: await may(call(name, getVote, { object: vote, vars: vote }).then(({ hidesResult }) => !hidesResult)),
    writes: await may(call(name, codes.addResult, { object, vars: { title: '' } })),
  }
  return Object.entries(open)
    .flatMap(([way, isOpen]) => (isOpen ? way : []))
    .join(' ')
}

const [works, looks, visits, nothing] = ['opens finds counts writes', 'opens finds counts', 'opens', '']
type Condition = (levels: [Level, Level, Level]) => unknown
const joins =
  (name: Name, level: number, observer = 0): Condition =>
  all =>
    setMember(team.server, all[level]!.idCode, personId(name), { observer })
const set = (sql: string) => (level: number) => (all: { idCode: string }[]) =>
  team.server.db.run(sql, all[level]!.idCode)
const opened = set('UPDATE events SET public = 1 WHERE idCode = ?')
const closed = set(`UPDATE events SET more = '{"settings":{"allowEnterChildren":false}}' WHERE idCode = ?`)
const hidden =
  (level: number, ...seers: Name[]): Condition =>
  all =>
    call('李晓明', codes.setLinkPrivate, {
      object: all[level]!.list,
      vars: {
        isPrivate: seers.length ? Visibility.WhiteList : Visibility.Private,
        whiteList: seers.map(name => user(name).user),
      },
    })

const rows: [who: string, name: Name, conditions: Condition[], may: [string, string, string]][] = [
  ['its owner', '李晓明', [hidden(0), closed(1)], [works, works, works]],
  ['a colleague', '孙浩然', [], [nothing, nothing, nothing]],
  ['a member', '孙浩然', [joins('孙浩然', 0)], [works, works, works]],
  ['an observer', '孙浩然', [joins('孙浩然', 0, 1)], [looks, looks, looks]],
  ['a member of the task', '孙浩然', [joins('孙浩然', 1)], [nothing, works, works]],
  ['a member of the task below', '孙浩然', [joins('孙浩然', 2)], [nothing, nothing, works]],
  ['a member where visitors may not enter the tasks', '孙浩然', [joins('孙浩然', 0), closed(0)], [works, works, works]],
  ['a member, of a private list', '孙浩然', [joins('孙浩然', 0), hidden(1)], [works, works, nothing]],
  ['a member who is on its list', '孙浩然', [joins('孙浩然', 0), hidden(1, '孙浩然')], [works, works, works]],
  [
    'whoever carries out a task of one',
    '孙浩然',
    [joins('孙浩然', 0), joins('孙浩然', 2), hidden(1)],
    [works, works, works],
  ],
  ['a visitor of what is public', '孙浩然', [opened(0)], ['opens finds', visits, visits]],
  ['a visitor who may not enter the tasks', '孙浩然', [opened(0), closed(0)], ['opens finds', nothing, nothing]],
  ['a visitor, of a private list', '孙浩然', [opened(0), hidden(0)], ['opens finds', nothing, nothing]],
  [
    'whom he has invited',
    '孙浩然',
    [all => inviteTo(team.server, all[1].idCode, [{ user: personId('孙浩然') }])],
    [nothing, visits, visits],
  ],
]

test.each(rows)('in a project, its task and the task below it: %s', async (_who, name, conditions, may) => {
  const all = await levels()
  for (const condition of conditions) await condition(all)
  const found: string[] = []
  for (const level of all) found.push(await ways(name, level))
  expect(found).toEqual(may)
})

const told = async (name: Name) =>
  (await call(name, queryNotices, { vars: {} })).map(({ message }) => message.pushTitle)

test('whoever carries tasks out hears once that they were deleted, with whatever they stood in', async () => {
  const [project, task, last] = await levels()
  joins('孙浩然', 0)([project, task, last])
  for (const { idCode } of [task, last]) setMember(team.server, idCode, personId('赵一帆'), { executor: 1 })
  await call('李晓明', codes.deleteContent, { object: project.list })
  expect([await told('赵一帆'), await told('孙浩然')]).toEqual([[`2项任务已删除：${WORD} 1`], []])
  await call('李晓明', codes.deleteEvent, { object: project })
  expect(await told('孙浩然')).toEqual([`项目已删除：${WORD} 0`])
})

test('a public project that goes below another one is as open as that, also when it went there before', async () => {
  const [{ idCode }] = await levels()
  const object = { idCode }
  const [, , { list }] = await levels()
  await call('李晓明', codes.publishEvent, { object })
  await call('孙浩然', codes.getEventSelf, { object })
  await call('李晓明', moveEvent, { object, target: list.content })
  await expect(call('孙浩然', codes.getEventSelf, { object })).rejects.toThrow('没有权限查看')
  await expect(call('李晓明', codes.publishEvent, { object })).rejects.toThrow('一样公开')

  opened(0)([object])
  team.server.db.run("DELETE FROM upgrades WHERE name LIKE 'events below%'")
  await team.restart()
  await expect(call('孙浩然', codes.getEventSelf, { object })).rejects.toThrow('没有权限查看')
})

test('whoever is out of a project is out of all below it, and his tasks return to their manager', async () => {
  const all = await levels()
  const [project, task] = all
  await call('李晓明', members.addEventMembers, {
    object: project,
    vars: { members: [user('孙浩然'), user('赵一帆')] },
  })
  const titles = ['报价', '打样', '验收']
  const made = []
  for (const title of titles)
    made.push(await call('孙浩然', codes.addSubEventItem, { object: task.list.content, vars: { title, index: null } }))
  const todos = async (name: Name) =>
    (await call(name, todoUnfinished)).flatMap(({ list }) => list.map(({ main }) => main.title))
  expect(await todos('孙浩然')).toEqual(expect.arrayContaining(titles))

  const done = { idCode: made.pop()!.event!.idCode }
  await call('孙浩然', codes.finishEvent, { object: done })
  const hiddenList = await call('孙浩然', add('SubEventList'), { object: task })
  const vars = { title: '底价', index: null }
  const { event: own } = await call('孙浩然', codes.addSubEventItem, { object: hiddenList.content, vars })
  await call('孙浩然', codes.setLinkPrivate, { object: hiddenList, vars: { isPrivate: Visibility.Private } })

  await call('李晓明', members.removeEventMembers, { object: project, vars: { members: [user('孙浩然')] } })
  for (const level of all) expect(await ways('孙浩然', level)).toBe(nothing)
  expect(await todos('孙浩然')).not.toEqual(expect.arrayContaining(['报价']))
  expect(await todos('李晓明')).toEqual(expect.arrayContaining(['报价', '打样', '底价']))
  // out of a list that nobody else can see
  await call('李晓明', moveEvent, { object: own, target: task.list.content })
  await expect(call('孙浩然', codes.deleteEvent, { object: made[0]!.event })).rejects.toThrow('没有权限查看')
  expect((await told('李晓明'))[0]).toContain(`孙浩然已被移出“${WORD} 0”，3项任务回到您的待办：`)
  expect((await told('孙浩然'))[0]).toBe(`您已被移出：${WORD} 0`)

  // what he has done goes on naming him, until it is to be done again
  const ownerOf = async () => {
    const [{ items } = { items: [] }] = await call('李晓明', codes.querySubEventList, { vars: task.list.content! })
    return items.find(({ title }) => title === '验收')!.event!._owner!.map(({ user: { name } }) => name)
  }
  expect(await ownerOf()).toEqual(['孙浩然'])
  await call('李晓明', codes.unfinishEvent, { object: done })
  expect(await ownerOf()).toEqual(['李晓明'])
  expect(await todos('李晓明')).toContain('验收')
})

const settings = (allowEnterChildren: boolean) => (all: Level[]) =>
  call('李晓明', codes.setEventSettings, { object: all[0]!, vars: { settings: { allowEnterChildren } } })
test.each<[string, Condition, Condition]>([
  ['the project isn’t public any more', opened(0), all => call('李晓明', codes.unpublishEvent, { object: all[0] })],
  ['visitors may not enter its tasks', opened(0), settings(false)],
  ['its list is hidden', joins('孙浩然', 0), hidden(0)],
  [
    'it is put into a hidden list',
    joins('孙浩然', 0),
    async ([project, task]) => {
      const other = await call('李晓明', add('SubEventList'), { object: project })
      const vars = { isPrivate: Visibility.Private, whiteList: [] }
      await call('李晓明', codes.setLinkPrivate, { object: other, vars })
      const [list] = await call('李晓明', codes.querySubEventList, { vars: project.list.content! })
      const object = list!.items.find(({ event }) => event!.idCode === task.idCode)!
      await call('李晓明', codes.setSubEventItemIndex, {
        vars: { object, source: other.content!, index: 9999 },
      } as never)
    },
  ],
])('who loses sight of a task is waited for no longer once %s', async (_how, sees, close) => {
  const all = await levels()
  const [, task] = all
  await sees(all)
  const room = await call('孙浩然', pullSystemTopic, { object: task, vars: { object: task } as never }).catch(
    () => undefined,
  )
  const { idCode: audit } = (await call('李晓明', add('AuditContent'), { object: task })).content!
  team.server.db.insert('auditPeople', { idCode: 'his', audit, user: personId('孙浩然'), audits: 0 })
  await close(all)
  expect(await told('李晓明')).toContain(`孙浩然看不到此事项，请更换执行人：${WORD} 1`)
  const { boxes } = await call('孙浩然', getInboxes, { vars: {} })
  expect(boxes.map(({ topic }) => topic.idCode)).not.toContain(room?.idCode)
})

test('a task’s switches say what holds there, and one that is switched leaves the others', async () => {
  const [project, task] = await levels()
  const shown = async () => (await call('李晓明', codes.getEventSelf, { object: task })).settings!
  const settingsBefore = await shown()
  expect(settingsBefore).toEqual({ allowEnterChildren: true, allowJoinBySelf: false, allowComment: true })
  const vars = { settings: { ...settingsBefore, allowJoinBySelf: true }, _base: { settings: settingsBefore } }
  await call('李晓明', codes.setEventSettings, { object: task, vars })
  await call('李晓明', codes.setEventSettings, { object: project, vars: { settings: { allowComment: false } } })
  expect(await shown()).toEqual({ allowEnterChildren: true, allowJoinBySelf: true, allowComment: false })
})

test('whoever works on a list of requirements changes all its lines', async () => {
  const [object] = await levels()
  joins('孙浩然', 0)([object, object, object])
  const list = (await call('李晓明', add('RequirementList'), { object })).content!
  const line = await call('李晓明', codes.addRequirement, { object: list, vars: { title: '禁烟' } as never })
  await call('孙浩然', codes.setRequirementTitle, { object: line, vars: { text: '禁火' } })
  await call('孙浩然', codes.finishRequirement, { object: line })
  await call('孙浩然', codes.deleteRequirement, { object: line })
})

test('a project that was a task of somebody who is out is its leader’s', async () => {
  const [project, task] = await levels()
  await call('李晓明', members.addEventMembers, { object: project, vars: { members: [user('孙浩然')] } })
  const item = await call('孙浩然', codes.addSubEventItem, {
    object: project.list.content,
    vars: { title: '报价' } as never,
  })
  const object = item.event!
  await call('李晓明', members.removeEventMembers, { object: project, vars: { members: [user('孙浩然')] } })
  await call('李晓明', codes.setAsRoot, { object, vars: {} })
  const { creator, content } = await call('李晓明', codes.getEventSelf, { object })
  expect([creator!.name, content!.lastModifyUser!.name]).toEqual(['李晓明', '孙浩然'])
  // one that came about before that was so
  const { db } = team.server
  db.run('UPDATE events SET creator = ? WHERE idCode = ?', personId('孙浩然'), object.idCode)
  db.run("DELETE FROM upgrades WHERE name LIKE 'projects that were tasks%'")
  await team.restart()
  expect((await call('李晓明', codes.getEventSelf, { object })).creator!.name).toBe('李晓明')

  // who stays in the project gives back the task alone
  await call('李晓明', members.addEventMembers, { object: project, vars: { members: [user('孙浩然')] } })
  const executor = { ...user('孙浩然'), roleClassCode: MemberClass.Executor }
  await call('李晓明', members.addEventMembersByRole, { object: task, vars: { members: [executor] } })
  await call('孙浩然', members.removeEventMembers, { object: task, vars: { members: [user('孙浩然')] } })
  expect(await told('李晓明')).toContain(`孙浩然已退出“${WORD} 1”，任务回到您的待办：${WORD} 1`)
})

test('what goes on in an event reaches nobody who is out of it', async () => {
  const [project, task] = await levels()
  await call('李晓明', members.addEventMembers, { object: project, vars: { members: [user('孙浩然')] } })
  const assistant = await call('孙浩然', pullSystemTopic, { object: task, vars: { object: task } as never })
  const money = (await call('孙浩然', add('FinanceContent'), { object: task })).content!
  await call('孙浩然', finance.setBudget, {
    vars: { object: money, budgetPay: 10, checkPay: true, checkPayRate: 100 } as never,
  })
  const audit = (await call('李晓明', add('AuditContent'), { object: task })).content!
  await call('李晓明', addExecutors, { object: audit, vars: { members: [user('孙浩然')] } })
  const approveContent = (await call('李晓明', add('ApproveContent'), { object: task })).content!
  const { contentLinks } = await call('李晓明', codes.getEventContentLinks, {
    object: await call('李晓明', approvals.createApproval, { vars: { durationEvent: task, approveContent } }),
  })
  const request = contentLinks.at(-1)!.content!
  await call('李晓明', approvals.addApprover, { object: request, vars: { index: 0, ...user('孙浩然') } })
  await call('李晓明', approvals.startApproval, { object: request, vars: { remark: '请审批' } })
  const remove = () =>
    call('李晓明', members.removeEventMembers, { object: project, vars: { members: [user('孙浩然')] } })
  await expect(remove()).rejects.toThrow('审批正等待该成员处理')
  const [node] = (await call('孙浩然', approvals.getApproval, { object: request })).approveNodes!
  await call('孙浩然', approvals.passNode, { object: node, vars: { remark: '好' } })

  await remove()
  const unable = `孙浩然看不到此事项，请更换执行人：${WORD} 1`
  expect(await told('李晓明')).toContain(unable)
  const [other] = await levels()
  joins('孙浩然', 0)([other, other, other])
  await call('李晓明', members.removeEventMembers, { object: other, vars: { members: [user('孙浩然')] } })
  expect((await told('李晓明')).filter(title => title === unable)).toHaveLength(1)
  const before = (await told('孙浩然')).length
  await call('李晓明', codes.setEventTitle, { object: { ...task, title: '机密' } })
  const entry = await call('李晓明', finance.prepareEntry, { vars: { object: money } })
  const paid = { object: entry, value: 11, isPay: true, remark: '', createTime: new Date().toISOString() }
  await call('李晓明', finance.saveEntry, { vars: paid })
  expect(await told('李晓明')).toContain('实际支出超过预警线：机密')
  expect(await told('孙浩然')).toHaveLength(before)
  const { boxes } = await call('孙浩然', getInboxes, { vars: {} })
  expect(boxes.map(({ topic }) => topic.idCode)).not.toContain(assistant.idCode)
  const decided = await call('孙浩然', approvals.approvedList, { vars: { offset: 0, limit: 10 } })
  expect(decided.map(({ _devent }) => _devent?.title)).toContain(`${WORD} 1`)
  expect(JSON.stringify(decided)).not.toContain('机密')
})
