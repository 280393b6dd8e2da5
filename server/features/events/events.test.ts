import { expect, test } from 'vitest'
import { bff } from '@/model/codes'
import { ContentClass, EventClass, EventRight, Visibility } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import { isGranted, type ContentLink } from '@/model/events'
import { setFee } from '@/model/fees'
import { lockFile } from '@/model/files'
import * as home from '@/model/home'
import { GroupSovf } from '@/model/constants'
import { queryAction } from '@/model/menus'
import { isClass } from '@/model/objects'
import { setScheduleContent } from '@/model/schedules'
import { demoId } from '../../demo/ids'
import { personId, workspaceId } from '../../demo/people'
import { templateId } from '../../demo/templates'
import { startTeam, type Name } from '../../testTeam'
import { eventRow } from './access'
import { whileInWork } from './records'
import { takeSnapshot } from './snapshots'

const team = startTeam()
const { call } = team
const launch = { idCode: demoId(EventClass.Event, '秋季新品发布会') }
const budget = { idCode: demoId(EventClass.Event, '2027 年度预算') }

const linksOf = async (name: Name, object = launch) =>
  (await call(name, codes.getEventContentLinks, { object })).contentLinks
const linkOf = async (kind: string) => (await linksOf('周敏')).find(link => link.contentClassCode === kind)!

test('lists hold what the user may see, page by page', async () => {
  const list = async (code: typeof home.projectListAll, from = 0, size = 10) =>
    (await call('周敏', code, { vars: { subjectIdCode: personId('李晓明'), from, size } })).map(({ title }) => title)
  const all = [...(await list(home.projectListAll)), ...(await list(home.projectListAll, 10))]
  expect(all).toHaveLength(12)
  expect(new Set(all).size).toBe(12)
  // the user in the variables is nobody's concern
  expect(await list(home.projectListMine)).toEqual(['秋季新品发布会', '客户服务手册 2.0', '2027 年度预算'])
  expect(await list(home.projectListFinished)).toEqual(['春季新品复盘', '中秋客户礼盒'])
  // also what somebody else has begun
  const ended = await call('李晓明', home.projectListFinished, { vars: { subjectIdCode: '', from: 0, size: 10 } })
  expect(ended.map(({ title }) => title)).toContain('春季新品复盘')
  const foreign = await call('孙浩然', home.projectListAll, { vars: { from: 0, size: 50 } })
  expect(foreign.map(({ title }) => title)).not.toContain('2027 年度预算')
})

test('an event is closed to strangers, and open only as far as the role goes', async () => {
  for (const code of [codes.getEventSelf, codes.getEventContentLinks, codes.finishEvent, codes.deleteEvent])
    await expect(call('孙浩然', code, { object: budget })).rejects.toThrow('事项不存在或没有权限查看')
  await expect(call('孙浩然', codes.queryEventMembers, { vars: budget })).rejects.toThrow('没有权限查看')

  const rights = [EventRight.editTitle, EventRight.editMembers, EventRight.readonly]
  const granted = async (name: Name) => {
    const auth = await call(name, codes.getEventAuth, { object: launch })
    return rights.map(code => isGranted(auth, code))
  }
  expect(await granted('周敏')).toEqual([true, true, false])
  expect(await granted('李晓明')).toEqual([true, false, false])
  expect(await granted('何佳怡')).toEqual([false, false, false])
  await expect(call('何佳怡', codes.finishEvent, { object: launch })).rejects.toThrow('没有权限修改此事项')
  await expect(call('李晓明', codes.deleteEvent, { object: launch })).rejects.toThrow('没有权限修改此事项')

  const finished = await call('李晓明', codes.finishEvent, { object: launch })
  expect([EventClass.Finished, EventClass.Unfinished].map(state => isClass(finished, state))).toEqual([true, false])
  await call('李晓明', codes.unfinishEvent, { object: launch })
})

test('a private content is hidden from the others, until its maker shows it', async () => {
  const tasks = await linkOf(ContentClass.SubEventList)
  const sees = async (name: Name) => (await linksOf(name)).some(({ idCode }) => idCode === tasks.idCode)
  const share = (isPrivate: number, ...names: Name[]) =>
    call('周敏', codes.setLinkPrivate, {
      object: tasks,
      vars: { isPrivate, whiteList: names.map(name => ({ idCode: personId(name) })) },
    })
  await share(Visibility.Private)
  expect([await sees('何佳怡'), await sees('周敏')]).toEqual([false, true])
  await share(Visibility.WhiteList, '何佳怡')
  expect([await sees('何佳怡'), await sees('李晓明')]).toEqual([true, false])
  await expect(
    call('何佳怡', codes.setLinkPrivate, { object: tasks, vars: { isPrivate: 0, whiteList: [] } }),
  ).rejects.toThrow('只有创建人可以设置可见范围')
  await share(Visibility.Public)
})

test('a locked content changes for nobody until its creator unlocks it, or who leads the event', async () => {
  const checks = await linkOf(ContentClass.CheckList)
  const offered = async (name: Name) =>
    (await call(name, queryAction, { object: checks, group: GroupSovf.menu, tag: ContentClass.Link })).map(
      action => action.name,
    )
  // nobody locks others out, himself among them
  expect(await offered('何佳怡')).not.toContain('锁定')
  await expect(call('何佳怡', codes.lockLink, { object: checks })).rejects.toThrow('只有创建人可以锁定')
  const add = () => call('何佳怡', codes.addCheckItem, { object: checks.content, vars: { title: '花束', index: null } })
  await call('周敏', codes.lockLink, { object: checks })
  expect((await linkOf(ContentClass.CheckList)).writeable).toBe(false)
  await expect(add()).rejects.toThrow('内容已锁定')
  await expect(call('何佳怡', codes.unlockLink, { object: checks })).rejects.toThrow('只有创建人可以解锁')
  expect(await offered('周敏')).toContain('解锁')
  expect(await offered('何佳怡')).not.toContain('解锁')
  await call('周敏', codes.unlockLink, { object: checks })
  expect(await add()).toMatchObject({ title: '花束', newEditing: false, index: 5 })
})

test('a task added to a project is to be done by its maker until somebody carries it out', async () => {
  const tasks = await linkOf(ContentClass.SubEventList)
  const item = await call('何佳怡', codes.addSubEventItem, { object: tasks.content, vars: { title: '', index: null } })
  expect(item.newEditing).toBe(true)
  const titled = await call('何佳怡', codes.setSubEventItemTitle, { object: item, vars: { text: '摄影师合同' } })
  expect(titled).toMatchObject({ newEditing: false, title: '摄影师合同', event: { root: launch, parent: launch } })

  const todos = async () =>
    (await call('何佳怡', home.todoUnfinished)).flatMap(({ list }) => list.map(({ main }) => main.title))
  expect(await todos()).toContain('摄影师合同')
  await call('何佳怡', codes.finishEvent, { object: item.event })
  expect(await todos()).not.toContain('摄影师合同')
  expect((await call('何佳怡', home.todoFinished, { vars: { offset: 0 } }))[0]).toMatchObject({ title: '摄影师合同' })
  const own = { idCode: '', offset: 0 }
  expect((await call('何佳怡', home.eventListFinished, { vars: own }))[0]).toMatchObject({ title: '摄影师合同' })
  const running = (await call('何佳怡', home.eventListUnfinished, { vars: own })).map(({ main }) => main.idCode)
  expect(running).toContain(launch.idCode)
  expect(running).not.toContain(item.event!.idCode)

  await call('何佳怡', codes.deleteSubEventItem, { object: item })
  await expect(call('何佳怡', codes.getEventSelf, { object: item.event })).rejects.toThrow('事项不存在')
})

test('a move keeps the order, and very close places get room again', async () => {
  const object = await call('周敏', codes.newEvent, { vars: {} })
  const added = [] as string[]
  for (const title of ['甲', '乙', '丙'])
    added.push((await call('周敏', codes.addResult, { object, vars: { title } })).focusId)
  const move = (idCode: string, index: number) =>
    call('周敏', codes.setLinkIndex, { object: { idCode }, vars: { index } })
  const indices = (links: { index?: number }[] = []) => links.map(({ index }) => index)
  // the page goes on with the new numbers
  expect(indices(await move(added[2]!, 1.0000001))).toEqual([10, 20, 30])
  const links = await linksOf('周敏', object)
  expect(links.map(({ title, index }) => [title, index])).toEqual([
    ['甲', 10],
    ['丙', 20],
    ['乙', 30],
  ])
})

test('a task moves to another project with what is below it, by whoever may change it', async () => {
  const tasks = (await linkOf(ContentClass.SubEventList)).content!
  const readBudget = () => linksOf('周敏', budget)
  const target = (await readBudget()).find(link => link.contentClassCode === ContentClass.SubEventList)!.content!
  const titles = async (list: { idCode: string }) =>
    (await call('周敏', codes.querySubEventList, { vars: list }))[0]!.items.map(({ title }) => title)
  const [{ items }] = (await call('周敏', codes.querySubEventList, { vars: tasks })) as [codes.ItemList]
  const item = items.find(({ title }) => title === '邀请函设计与寄送')!
  const move = (name: Name, source: { idCode: string }) =>
    call(name, codes.setSubEventItemIndex, { vars: { object: item, source, index: 9999 } })

  await expect(move('何佳怡', target)).rejects.toThrow('没有权限')
  await move('周敏', target)
  expect(await titles(tasks)).not.toContain(item.title)
  expect((await titles(target)).at(-1)).toBe(item.title)
  expect(await call('周敏', codes.getEventSelf, { object: item.event })).toMatchObject({ root: budget, parent: budget })
  await move('周敏', tasks)
})

test('the latest events are the user’s own, without what is over', async () => {
  const latest = async (name: Name) => {
    const vars = { subjectId: personId('周敏'), from: 0, size: 50, startTime: new Date().toISOString() }
    return (await call(name, home.queryLatest, { vars })).map(({ title }) => title)
  }
  const mine = await latest('周敏')
  expect(mine).toEqual(expect.arrayContaining(['团队出游', '秋季新品发布会', '采购申请：展台射灯 12 套']))
  for (const over of ['提交报销', '供应商年度评审会', '春季新品复盘']) expect(mine).not.toContain(over)
  expect(await latest('孙浩然')).not.toContain('团队出游')
})

test('the search takes words as they are', async () => {
  const search = async (name: Name, searchText: string) =>
    (await call(name, home.searchEvents, { vars: { searchText, offset: 0 } })).map(({ title }) => title)
  expect(await search('周敏', '预算')).toEqual(['2027 年度预算'])
  expect(await search('周敏', "%' OR 1=1 --")).toEqual([])
  await call('周敏', codes.setEventTitle, { object: { ...launch, title: "Anna's 新品发布会" } })
  // clients leave some signs out
  for (const words of ["anna's", 'Annas 新品'])
    expect(await search('周敏', words), words).toEqual(["Anna's 新品发布会"])
})

test('a template’s contents become a project’s own, and nobody’s work before', async () => {
  const templateInfo = { idCode: templateId('新品发布') }
  const project = await call('李晓明', codes.newEvent, { vars: { _tenant: { idCode: workspaceId('山岚设计') } } })
  const apply = (name: Name, object = { idCode: project.idCode }) =>
    call(name, codes.applyTemplateInfo, { vars: { object, templateInfo } })
  await expect(apply('何佳怡')).rejects.toThrow('没有权限查看')
  await apply('李晓明')
  expect(await call('李晓明', codes.getEventSelf, { object: project })).toMatchObject({
    title: '新品发布',
    content: { text: expect.stringContaining('先定日期和场地') },
  })
  const [list] = await linksOf('李晓明', project)
  const [{ items }] = (await call('李晓明', codes.querySubEventList, { vars: { idCode: list!.content!.idCode } })) as [
    codes.ItemList,
  ]
  expect(items.map(({ event }) => [event?.title, event?.creator?.name])[0]).toEqual(['确定发布日期与场地', '李晓明'])

  const found = await call('周敏', home.searchEvents, { vars: { searchText: '确定发布日期', offset: 0 } })
  expect(found.map(({ root }) => root?.title)).toEqual([])
})

test('a text bears the name of who wrote it, whoever works on its event', async () => {
  const author = async () => {
    const { content } = await call('周敏', codes.getEventSelf, { object: launch })
    return content?.lastModifyUser?.name
  }
  await call('李晓明', codes.addResult, { object: launch, vars: { title: '现场照片' } })
  expect(await author()).toBe('周敏')
  await call('李晓明', codes.saveEventContent, { object: launch, vars: { content: { text: '改到上海' } } })
  expect(await author()).toBe('李晓明')
})

test('check lists move and are copied with their lines; a refusal leaves everything in place', async () => {
  const checks = await linkOf(ContentClass.CheckList)
  const target = { idCode: demoId(EventClass.Event, '客户服务手册 2.0') }
  const titles = async (object: typeof launch) => (await linksOf('周敏', object)).map(({ title }) => title)
  const before = [await titles(launch), await titles(target)] as const

  const foreign = { idCode: demoId(EventClass.Event, '校园招聘：设计与工程岗位') }
  const refused = await call('李晓明', codes.moveCheckLists, { target: foreign, moveList: [checks] })
  expect(refused.error?.message).toContain('没有权限')
  expect(await titles(launch)).toEqual(before[0])

  await call('周敏', codes.copyCheckLists, { target, copyList: [checks] })
  const copy = (await linksOf('周敏', target)).at(-1)!
  const lines = async ({ content }: typeof copy) =>
    (await call('周敏', codes.getCheckList, { object: content, vars: {} })).items.map(({ title }) => title)
  expect(await lines(copy)).toEqual(await lines(checks))

  await call('周敏', codes.moveCheckLists, { target, moveList: [checks] })
  expect(await titles(launch)).toEqual(before[0].filter(title => title !== checks.title))
  expect(await titles(target)).toEqual([...before[1], checks.title, checks.title])
})

test('an event may wait for others, but not in a circle', async () => {
  const list = await linkOf(ContentClass.SubEventList)
  const tasks = async () =>
    (await call('周敏', codes.querySubEventList, { vars: { idCode: list.content!.idCode } }))[0]!.items.map(
      ({ event }) => event!,
    )
  const [first, second] = await tasks()
  const wait = (pre = first!, post = second!) =>
    call('周敏', codes.setPreEvents, { object: launch, vars: { bulkAdd: [{ pre, post }] } })
  await wait()
  await expect(wait(second, first)).rejects.toThrow('前置项不能互相等待')
  const bulkDel = (await tasks())[1]!.pres!
  expect(bulkDel.map(({ pre }) => pre)).toEqual([{ idCode: first!.idCode }])
  await call('周敏', codes.setPreEvents, { object: launch, vars: { bulkDel } })
  expect((await tasks())[1]!.pres).toEqual([])

  // a colleague has deleted one since the page was opened
  await wait()
  const known = (await tasks())[1]!.pres!
  const third = (await tasks())[2]!
  await call('周敏', codes.deleteEvent, { object: first! })
  const bulkAdd = [
    { pre: first!, post: third },
    { pre: second!, post: first! },
    { pre: second!, post: third },
  ]
  await call('周敏', codes.setPreEvents, { object: launch, vars: { bulkDel: known, bulkAdd } })
  const left = (await tasks()).find(({ idCode }) => idCode === third.idCode)!
  expect(left.pres!.map(({ pre }) => pre)).toEqual([{ idCode: second!.idCode }])
})

test('nothing moves into itself, and nobody takes away what others made', async () => {
  const tasks = await linkOf(ContentClass.SubEventList)
  const others = (await linksOf('周敏', budget)).find(link => link.contentClassCode === ContentClass.SubEventList)!
  const [{ items }] = (await call('周敏', codes.querySubEventList, { vars: tasks.content })) as [codes.ItemList]
  const item = items[0]!
  const move = (name: Name, target: { idCode: string }) =>
    call(name, codes.moveCheckLists, { target, moveList: [tasks] }).then(({ error }) => error?.message)
  expect(await move('周敏', item.event!)).toBe('不能移动到自身')

  await call('周敏', codes.copyCheckLists, { target: item.event, copyList: [others] })
  const [below] = await linksOf('周敏', item.event)
  const intoItself = { object: item, source: below!.content, index: 9999 }
  await expect(call('周敏', codes.setSubEventItemIndex, { vars: intoItself })).rejects.toThrow('不能移动到自身')

  const own = await call('何佳怡', codes.newEvent, { vars: {} })
  expect(await move('何佳怡', own)).toBe('没有权限修改此事项')
  expect((await linkOf(ContentClass.SubEventList)).idCode).toBe(tasks.idCode)
})

test('while the server is at work on an event, the event says so and takes no second work', async () => {
  const isInWork = async () =>
    isClass((await call('周敏', codes.queryEventInfo, { vars: launch }))[0], EventClass.NeedInit)
  const apply = { object: launch, templateInfo: { idCode: templateId('新品发布') } }
  await whileInWork(launch.idCode, async () => {
    expect(await isInWork()).toBe(true)
    await expect(call('周敏', codes.applyTemplateInfo, { vars: apply })).rejects.toThrow('正在处理中')
  })
  expect(await isInWork()).toBe(false)
})

test('a snapshot keeps what everybody saw, for whoever sees the event', async () => {
  const [list] = await linksOf('周敏', budget).then(links =>
    links.filter(({ contentClassCode }) => contentClassCode === ContentClass.SubEventList),
  )
  const secret = await call('周敏', codes.addResult, { object: budget, vars: { title: '底线' } })
  await call('周敏', codes.setLinkPrivate, {
    object: { idCode: secret.focusId },
    vars: { isPrivate: 1, whiteList: [] },
  })
  const readItems = async () => (await call('周敏', codes.querySubEventList, { vars: list!.content }))[0]!.items
  const before = (await readItems()).map(({ title }) => title)
  const addFee = bff<void, ContentLink>('kelbo.base.settings.bff.content.addFeeContent')
  const fee = (await call('周敏', addFee, { object: (await readItems())[0]!.event! })).content!
  await call('周敏', setFee, { vars: { idCode: fee.idCode, total: 5, precision: 0, remark: '5元' } })
  const time = await linksOf('周敏', budget).then(links =>
    links.find(({ contentClassCode }) => contentClassCode === ContentClass.Schedule),
  )
  await call('周敏', setScheduleContent, { object: time!.content!, vars: { startDate: '2030-03-01' } as never })
  const { idCode } = takeSnapshot(
    { server: team.server, user: { idCode: personId('周敏') } },
    eventRow(team.server, budget.idCode)!,
  )
  await call('周敏', codes.setSubEventItemTitle, { object: (await readItems())[0], vars: { text: '改过' } })

  const snapshot = await call('周敏', codes.getSnapshotDetail, { object: { idCode } })
  expect([snapshot.source?.idCode, snapshot.contentLinks!.some(({ title }) => title === '底线')]).toEqual([
    budget.idCode,
    false,
  ])
  const frozenTime = snapshot.contentLinks!.find(({ title }) => title === time!.title)!.content!.data
  expect(frozenTime).toMatchObject({ startDate: '2030-03-01', remark: '2030年3月1日' })
  const frozen = snapshot.contentLinks!.find(({ title }) => title === list!.title)!
  const { items } = frozen.content!.data as codes.ItemList
  expect(items.map(({ title }) => title)).toEqual(before)
  expect(items[0]!.event!.contentLinks!.map(({ content }) => content!.remark)).toContain('5元')
  expect([frozen.writeable, isClass(frozen, ContentClass.SnapshotLink)]).toEqual([null, true])
  await expect(call('周敏', codes.setLinkTitle, { object: frozen, vars: { title: '改' } })).rejects.toThrow('没有权限')

  const colleague = (await call('周敏', codes.queryEventMembers, { vars: budget }))[0]!.members!.at(-1)!.user
    .name as Name
  await call(colleague, codes.getSnapshotDetail, { object: { idCode } })
  await expect(call('孙浩然', codes.getSnapshotDetail, { object: { idCode } })).rejects.toThrow('没有权限查看')
})

test('the cover is its creator’s choice', async () => {
  const choose = (name: Name) =>
    call(name, codes.setEventIcon, { object: launch, vars: { iconImageUrl: '/static/imgs/covers/gift.svg' } })
  await expect(choose('李晓明')).rejects.toThrow('只有创建人可以更换封面')
  await choose('周敏')
  const read = () => call('李晓明', codes.getEventSelf, { object: launch })
  expect((await read()).iconImageUrl).toContain('gift')

  const { idCode, attachments = [] } = (await read()).content!
  const cover = (name: Name, attachment: { idCode: string }) =>
    call(name, codes.setCover, { object: { idCode }, vars: { attachment } })
  await expect(cover('李晓明', attachments[1]!)).rejects.toThrow('只有创建人可以更换封面')
  await expect(cover('周敏', { idCode: 'another' })).rejects.toThrow('没有找到图片')
  await cover('周敏', attachments[1]!)
  expect((await read()).iconImageUrl).toBe(attachments[1]!.thumbnail)
})

test('a file is renamed by whoever may write where it lies, and copied unless it is locked', async () => {
  const read = async (object = launch) => (await call('周敏', codes.getEventSelf, { object })).content!
  const names = async () => (await read()).attachments!.map(({ filename }) => filename)
  const files = (await read()).attachments!
  const lock = (name: Name) => call(name, lockFile, { vars: { object: { idCode: files[1]!.idCode } } })
  await expect(lock('何佳怡')).rejects.toThrow('没有权限修改此事项')
  await lock('李晓明')
  const rename = (name: Name) =>
    call(name, codes.renameAttachment, { vars: { object: { idCode: files[0]!.idCode, filename: '主视觉 2.svg' } } })
  await expect(rename('何佳怡')).rejects.toThrow('没有权限修改此事项')
  await rename('李晓明')
  expect(await names()).toEqual(['主视觉 2.svg', '体验区示意.svg'])

  const copies = await call('周敏', codes.copyAttachments, { content: await read(budget), attachments: files })
  expect(copies.map(({ filename }) => filename)).toEqual(['主视觉 2.svg'])
  expect((await read(budget)).attachments).toEqual(copies)
  expect(copies[0]!.idCode).not.toBe(files[0]!.idCode)

  // a saved text orders its files, and brings in none that were never stored
  const attachments = [files[1]!, { idCode: 'forged', key: copies[0]!.key }, files[0]!]
  await call('周敏', codes.saveEventContent, { object: launch, vars: { content: { attachments } } })
  expect(await names()).toEqual(['体验区示意.svg', '主视觉 2.svg'])
})

test('one menu for an event and for somebody’s own record of it names nothing twice', async () => {
  const { auxes } = await call('周敏', codes.getEventSelf, { object: launch })
  const offered = [launch, ...auxes!].map(({ idCode }) =>
    call('周敏', queryAction, { object: { idCode }, group: GroupSovf.menu, tag: EventClass.Event }),
  )
  const names = (await Promise.all(offered)).flat().map(({ name }) => name)
  expect(names).toContain('我的审批')
  expect(names).toEqual([...new Set(names)])
})
