// @vitest-environment jsdom
import { createApp } from 'vue'
import { beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import { hearVoices } from '@/kit/testing'
import { EventClass, MemberClass } from '@/model/eventClasses'
import { getEventSelf, queryEventMembers } from '@/model/eventCodes'
import type { UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { actAs } from '@/services/testing'
import { demoId } from '../../../../server/demo/ids'
import { personId, workspaceId } from '../../../../server/demo/people'
import { startTeam, type Name } from '../../../../server/testTeam'
import { rowsOf, type ContactGroup } from './contactGroups'
import * as ranges from './groupRanges'
import { buildFriendList, byLetter } from './letterGroups'
import { memberUtils } from './memberUtils'
import type { MemberSelectVars, Person, SelectOptions } from './protocol'
import QnSelectList from './QnSelectList.vue'
import { limitOf } from './useContactChoice'
import { useContactGroups } from './useContactGroups'

const team = startTeam()
beforeAll(() => $utils.pinyin.load())
beforeEach(() => actAs(team, '周敏'))

const user = (name: string): UserRecord => ({ idCode: personId(name), name })
const member = (name: string, ...roles: (keyof typeof MemberClass)[]): Person => ({
  idCode: `m@${name}`,
  classCodes: ['Member' as const, ...roles].map(role => MemberClass[role]),
  user: user(name),
})

test.each<[groupOptions: MemberSelectVars['groupOptions'], groups: string]>([
  [undefined, 'recent event project team friend invite'],
  [{ ranges: ['friend', 'event'] }, 'friend event'],
  [{ filterMode: ranges.FILTER_MODE_EXCLUDE, ranges: ['friend', 'invite'] }, 'recent event project team'],
  [{ filterMode: ranges.FILTER_MODE_EVENT_ADD, ranges: ['event'] }, 'recent project team friend invite'],
  [{ filterMode: 99 }, 'recent event project team friend invite'],
])('%j offers %s', (groupOptions, groups) => expect(ranges.groupRanges(groupOptions).join(' ')).toBe(groups))

test.each<[teamOptions: MemberSelectVars['teamOptions'], filterMode: number, teams: string]>([
  [undefined, 0, 'a b'],
  [undefined, ranges.FILTER_MODE_TEAM_ADD, 'b'],
  [{ ranges: ['a'] }, 0, 'a'],
  [{ ranges: ['a'], filterMode: ranges.FILTER_MODE_EXCLUDE }, 0, 'b'],
])('of the teams a and b, %j with mode %i offers %s', (teamOptions, filterMode, teams) => {
  const offered = ['a', 'b'].filter(idCode =>
    ranges.canShowTeam({ idCode }, { idCode: 'a' }, { teamOptions, groupOptions: { filterMode } }),
  )
  expect(offered.join(' ')).toBe(teams)
})

const invited = { idCode: 'i@1', classCodes: [MemberClass.Invitation], user: user('何佳怡') }
const people = [member('李晓明', 'Owner'), member('周敏'), member('陈思远'), invited]
test.each<[options: SelectOptions, names: string]>([
  [{}, '李晓明 周敏 陈思远✓ 何佳怡'],
  [{ excludeSelf: true, excludeOwner: true }, '陈思远✓ 何佳怡'],
  [{ onlyMember: true, excludeChecked: true }, '李晓明 周敏'],
])('%j offers %s', (options, names) => {
  const rows = memberUtils.buildMemberList(people, memberUtils.buildCheckedMap([member('陈思远')]), options)
  expect(rows.map(({ title, checked }) => title + (checked ? '✓' : '')).join(' ')).toBe(names)
})

test('the user stands first where a source lacks him', () => {
  const [first, ...others] = memberUtils.buildMemberList([member('陈思远')], undefined, { includeSelf: true })
  expect([first!.title, others.length]).toEqual(['周敏', 1])
})

test('people of the same name are told apart by their numbers', () => {
  const twins = ['13900000001', '13900000002'].map(phone => ({ user: { idCode: `u@${phone}`, name: '李娜', phone } }))
  const app = createApp(QnSelectList, { items: memberUtils.buildMemberList([...twins, member('陈思远')]) })
  const place = document.createElement('div')
  app.mount(place)
  onTestFinished(() => app.unmount())
  const names = [...place.querySelectorAll('.select-name')].map(({ textContent }) => textContent)
  expect(names).toEqual(['李娜13900000001', '李娜13900000002', '陈思远'])
})

test('partners stand under the letters of the names that they are shown with', () => {
  const names = ['王雨桐', '未注册', '陈思远', '🙂', 'anna', '曹阳']
  const partners = names.map(name => ({ user: { ...user(name), phone: '13900000000' } }))
  for (const { user: known } of partners) $utils.QNUserCache.updateUserInfo(known)
  const letters = buildFriendList(partners).map(({ key, data }) => key + data.map(({ name }) => name).join(' '))
  expect(letters).toEqual(['1未注册', 'Aanna', 'C曹阳 陈思远', 'W王雨桐', '#🙂'])
})

test.each<[vars: MemberSelectVars, limit: number]>([
  [{}, Infinity],
  [{ limitCount: 10, persons: people }, 10],
  [{ limitCount: 10, persons: people, options: { excludeChecked: true } }, 6],
  // a full event isn't one without a limit
  [{ limitCount: 4, persons: people, options: { excludeChecked: true } }, 0],
])('limit %#', (vars, limit) => expect(limitOf(vars)).toBe(limit))

const eventOf = async (title: string, name: Name = '周敏') => {
  const object = { idCode: demoId(EventClass.Event, title) }
  const [{ members } = { members: [] }] = await team.call(name, queryEventMembers, { vars: object })
  return { ...(await team.call(name, getEventSelf, { object })), members }
}
async function contactsFor(object: Parameters<typeof useContactGroups>[0], vars: MemberSelectVars, limit = Infinity) {
  const contacts = useContactGroups(object, vars, limit)
  await contacts.load()
  const group = (title: string) => contacts.groups.value.find(known => known.title === title)!
  const tick = (title: string, name: string) => {
    const list = rowsOf(group(title))
    contacts.toggle(
      list.find(row => row.title === name)!,
      list,
    )
  }
  return { ...contacts, group, tick, names: () => contacts.chosen.value.map(({ title }) => title) }
}
const titles = (groups: ContactGroup[]) => groups.map(({ title, expanded }) => title + (expanded ? '*' : ''))

test('people are added to an event from groups that load when they open', async () => {
  const event = await eventOf('2027 年度预算')
  const contacts = await contactsFor(event, {
    selectType: 'checkBox',
    persons: event.members,
    options: { excludeChecked: true, onlyMember: true },
    groupOptions: { filterMode: ranges.FILTER_MODE_EVENT_ADD, activeGroup: workspaceId('客户成功部') },
  })
  expect(titles(contacts.groups.value)).toEqual([
    '当前项目',
    '团队 - 山岚设计',
    '团队 - 客户成功部*',
    '团队 - 采购与供应',
    '团队 - 人力资源',
    '通讯录',
  ])
  expect(
    rowsOf(contacts.group('团队 - 客户成功部'))
      .map(({ title }) => title)
      .sort(),
  ).toEqual(['何佳怡', '王雨桐'])
  // partners are offered too, although they are no members of anything
  expect(rowsOf(contacts.group('通讯录')).map(({ title }) => title)).toContain('宋安琪')

  contacts.tick('团队 - 客户成功部', '王雨桐')
  await contacts.tap(contacts.group('通讯录'))
  contacts.tick('通讯录', '王雨桐')
  contacts.tick('通讯录', '宋安琪')
  expect(contacts.names()).toEqual(['王雨桐', '宋安琪'])

  contacts.text.value = '王雨桐 '
  const [found] = rowsOf({ letters: contacts.found.value })
  expect([found!.title, found!.checked]).toEqual(['王雨桐', true])
  contacts.toggle(found!, [found!])
  expect(contacts.names()).toEqual(['宋安琪'])
})

test('whoever had no partner is offered the first one at once', async () => {
  $utils.QNUserCache.recallFriends({ friendList: [], _updateTime: Date.now() })
  team.server.db.run('UPDATE partners SET changedAt = ?', Date.now())
  const contacts = await contactsFor(await eventOf('2027 年度预算'), { selectType: 'checkBox' })
  expect(rowsOf(contacts.group('通讯录')).map(({ title }) => title)).toContain('宋安琪')
})

test('a limit holds in each list, and one person takes the place of another', async () => {
  const heard = hearVoices()
  const event = await eventOf('2027 年度预算')
  const several = await contactsFor(event, { selectType: 'checkbox', groupOptions: { ranges: ['event'] } }, 1)
  several.tick('当前事项成员', '周敏')
  several.tick('当前事项成员', '李晓明')
  expect([several.names(), heard.toasts]).toEqual([['周敏'], ['当前可添加成员数量最多1个']])

  const one = await contactsFor(event, {
    selectType: 'radio',
    persons: [{ user: user('李晓明') }],
    groupOptions: { ranges: ['event', 'friend'], activeGroup: event.idCode },
  })
  expect(one.names()).toEqual(['李晓明'])
  one.tick('通讯录', '宋安琪')
  expect(one.names()).toEqual(['宋安琪'])
})

test('a task offers the people of its project to those who are in it', async () => {
  const task = await eventOf('2027 年度预算 设计部')
  const groupOptions = { filterMode: ranges.FILTER_MODE_EVENT_SELECT }
  const contacts = await contactsFor(task, { selectType: 'checkbox', groupOptions })
  expect(rowsOf(contacts.group('当前项目')).map(({ title }) => title)).toEqual(['周敏', '陈思远', '李晓明'])
})

test('a name stands under the letter of its surname, which may be read in a way of its own', () => {
  const letters = ['曾毅', '单雄', '仇英', '查良', '解缙', '尉迟恭', '李晓明'].map(name => [
    name,
    byLetter([name], String)[0]!.key,
  ])
  expect(Object.fromEntries(letters)).toEqual({
    曾毅: 'Z',
    单雄: 'S',
    仇英: 'Q',
    查良: 'Z',
    解缙: 'X',
    尉迟恭: 'Y',
    李晓明: 'L',
  })
})
