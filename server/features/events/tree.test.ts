import { expect, test } from 'vitest'
import { EventClass, Visibility } from '@/model/eventClasses'
import { queryEventForTree, setLinkPrivate } from '@/model/eventCodes'
import { getNavTreeByProject, type NavTreeNode } from '@/model/moving'
import { demoId } from '../../demo/ids'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const eventOf = (title: string) => ({ idCode: demoId(EventClass.Event, title) })
const site = eventOf('官网与小程序改版')
const mapOf = async (name: Name, event = site) => (await call(name, getNavTreeByProject, { vars: { event } }))[0]!
const drawn = ({ title, contentLinksCount, children }: NavTreeNode): unknown[] => [
  title,
  ...(children?.map(drawn) ?? [contentLinksCount]),
]

test('the map begins with the lists and their tasks, and says where more stands below', async () => {
  expect(drawn(await mapOf('周敏'))).toEqual([
    '官网与小程序改版',
    ['设计', ['首页与案例页线框图', 0], ['移动端视觉稿', 3]],
    ['开发', ['案例筛选接口', 2], ['旧链接跳转对照表', 0]],
  ])
  const [visuals] = await call('周敏', queryEventForTree, { vars: eventOf('官网与小程序改版 移动端视觉稿') })
  expect(visuals!.contentLinks!.map(({ content }) => (content!.event as NavTreeNode).title)).toEqual([
    '首页',
    '案例列表与筛选',
    '预约咨询',
  ])
})

test('who may not see a list finds neither it nor its tasks in the map', async () => {
  const [design] = (await mapOf('王雨桐')).children!
  const share = (isPrivate: number) =>
    call('王雨桐', setLinkPrivate, { object: design, vars: { isPrivate, whiteList: [] } })
  await share(Visibility.Private)
  expect((await mapOf('周敏')).children!.map(({ title }) => title)).toEqual(['开发'])
  await share(Visibility.Public)
})
