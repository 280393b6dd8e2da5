import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import {
  deleteContent,
  getEventAuth,
  getEventContentLinks,
  getEventSelf,
  newEvent,
  setLinkPrivate,
  setLinkTitle,
} from '@/model/eventCodes'
import { bff } from '@/model/codes'
import type { ContentLink } from '@/model/events'
import { copyEvents, getProjectTree } from '@/model/moving'
import * as codes from '@/model/tags'
import type { TagGroup, TagItem } from '@/model/tags'
import { unregisterTeam } from '@/model/teams'
import { demoId } from '../../demo/ids'
import { workspaceId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const event = { idCode: demoId(EventClass.Event, '秋季新品发布会') }
const owner = { idCode: workspaceId('山岚设计') }
const groupOf = async (title: string) =>
  (await call('周敏', codes.queryTeamGroups, { vars: owner })).find(group => group.title === title)!

test('an event gets the tags of a group and keeps those of others', async () => {
  const before = (await call('周敏', getEventSelf, { object: event })).tags!.length
  const add = bff<unknown, ContentLink>('kelbo.base.settings.bff.content.addTagContent')
  const set = async (title: string, chosen: string[]) => {
    const { content } = await call('周敏', add, { object: event })
    const tagGroup = await groupOf(title)
    await call('周敏', codes.setContentTagGroup, { object: { ...content, tagGroup } })
    const tags = tagGroup.tags.filter(tag => chosen.includes(tag.title))
    await call('周敏', codes.setContentTags, {
      vars: { object: content as never, event, tags, groupTags: tagGroup.tags },
    })
    return content as { idCode: string }
  }
  await set('优先级', ['紧急'])
  const stages = await set('阶段', ['策划', '执行'])
  const { tags } = await call('周敏', getEventSelf, { object: event })
  expect(tags!.slice(before).map(({ title }) => title)).toEqual(['紧急', '策划', '执行'])
  const shown = await call('李晓明', codes.getTagContent, { object: stages })
  expect(shown.tags).toHaveLength(2)
  // its card is drawn before it has asked
  const { contentLinks } = await call('李晓明', getEventContentLinks, { object: event })
  expect(contentLinks.find(({ content }) => content?.idCode === stages.idCode)!.content).toMatchObject(shown)
  const inUse = await call('周敏', codes.queryProjectGroups, { vars: event })
  expect(inUse.map(({ title }) => title).sort()).toEqual(['优先级', '工作面', '阶段'])

  // a page that was opened before 执行 was chosen takes 策划 away
  const [planning] = (await groupOf('阶段')).tags
  const vars = { object: stages, event, tags: [], groupTags: [], _base: { tags: [planning!] } }
  await call('周敏', codes.setContentTags, { vars })
  const left = (await call('李晓明', codes.getTagContent, { object: stages })).tags
  expect(left.map(({ title }) => title)).toEqual(['执行'])
})

test('an event loses its tags with the group that it leaves, and follows those that are renamed or deleted', async () => {
  const object = { idCode: demoId(EventClass.Event, '2027 年度预算') }
  const add = bff<unknown, ContentLink>('kelbo.base.settings.bff.content.addTagContent')
  const content = (await call('周敏', add, { object })).content as { idCode: string }
  const titles = async () => (await call('周敏', getEventSelf, { object })).tags!.map(({ title }) => title)
  const before = await titles()
  const set = (tags: TagItem[], groupTags: TagItem[]) =>
    call('周敏', codes.setContentTags, { vars: { object: content, event: object, tags, groupTags } })
  const choose = (tagGroup: TagGroup) => call('周敏', codes.setContentTagGroup, { object: { ...content, tagGroup } })

  const [urgency, stages] = [await groupOf('优先级'), await groupOf('阶段')]
  await choose(urgency)
  await set(urgency.tags.slice(0, 1), urgency.tags)
  await choose(urgency)
  expect((await call('周敏', codes.getTagContent, { object: content })).tags).toHaveLength(1)
  // also when the call that follows gets lost
  await choose(stages)
  expect(await titles()).toEqual(before)

  const [one, other] = stages.tags as [TagItem, TagItem]
  await set([one, other], stages.tags)
  await call('周敏', codes.renameTag, { vars: { object: { ...one, title: '起步' } } })
  await call('周敏', codes.deleteTag, { vars: { object: other } })
  expect(await titles()).toEqual([...before, '起步'])
})

test('a content is called like its group, also when that gets another name', async () => {
  const object = { idCode: demoId(EventClass.Event, '城南门店翻新') }
  const add = bff<unknown, ContentLink>('kelbo.base.settings.bff.content.addTagContent')
  const tagGroup = await groupOf('优先级')
  const made = await Promise.all([call('周敏', add, { object }), call('周敏', add, { object })])
  for (const { content } of made) await call('周敏', codes.setContentTagGroup, { object: { ...content, tagGroup } })
  await call('周敏', setLinkTitle, { object: made[1], vars: { title: '先后' } })
  await call('周敏', codes.renameTagGroup, { vars: { object: { ...tagGroup, title: '急缓' } } })
  const { contentLinks } = await call('周敏', getEventContentLinks, { object })
  expect(made.map(({ idCode }) => contentLinks.find(link => link.idCode === idCode)!.title)).toEqual(['急缓', '先后'])
})

test('only the leader of a workspace keeps its tags', async () => {
  const add = (who: '周敏' | '李晓明') => call(who, codes.addTagGroup, { vars: { object: { title: '城市', owner } } })
  await expect(add('李晓明')).rejects.toThrow('只有管理员')
  await add('周敏')
  const group = await groupOf('城市')
  const theirs = { idCode: workspaceId('人力资源') }
  await call('林可欣', codes.addTagGroup, { vars: { object: { title: '学历', owner: theirs } } })
  const [foreign] = await call('林可欣', codes.queryTeamGroups, { vars: theirs })
  expect(await call('李晓明', codes.queryTagGroup, { vars: foreign! })).toEqual([])
  expect(await call('周敏', codes.queryTagGroup, { vars: foreign! })).toHaveLength(1)
  await call('周敏', codes.addTag, { vars: { object: { title: '上海', group } } })
  await expect(call('周敏', codes.addTag, { vars: { object: { title: ' ', group } } })).rejects.toThrow('请输入标题')
  const [tag] = (await groupOf('城市')).tags
  await expect(call('李晓明', codes.deleteTag, { vars: { object: tag! } })).rejects.toThrow('只有管理员')
  await call('周敏', codes.deleteTagGroup, { vars: { object: group } })
  expect(await groupOf('城市')).toBeUndefined()
})

test('tags are offered where there are some, and a project goes on with its own once its workspace is dissolved', async () => {
  const isOffered = async (who: Name, title: string) => {
    const object = { idCode: demoId(EventClass.Event, title) }
    const { _settings } = await call(who, getEventAuth, { object })
    return _settings!['cmd.content']!.some(({ name }) => name === '标签')
  }
  expect(await isOffered('周敏', '年度供应商评审')).toBe(false)
  // who leads that workspace may make some
  expect(await isOffered('陈思远', '年度供应商评审')).toBe(true)
  expect(await isOffered('李晓明', '2027 年度预算')).toBe(true)

  const add = bff<unknown, ContentLink>('kelbo.base.settings.bff.content.addTagContent')
  const [urgency, stages] = [await groupOf('优先级'), await groupOf('阶段')]
  const choose = async (tagGroup: TagGroup) => {
    const content = (await call('李晓明', add, { object: event })).content as { idCode: string }
    await call('李晓明', codes.setContentTagGroup, { object: { ...content, tagGroup } })
    return content
  }
  const set = (object: { idCode: string }, tags: TagItem[]) =>
    call('李晓明', codes.setContentTags, { vars: { object, event, tags, groupTags: urgency.tags } })
  const content = await choose(urgency)
  await set(content, urgency.tags.slice(0, 1))
  await call('周敏', unregisterTeam, { object: owner })
  expect((await call('李晓明', codes.getTagContent, { object: content })).tags).toHaveLength(1)
  await set(content, urgency.tags.slice(0, 2))
  expect((await call('李晓明', codes.getTagContent, { object: content })).tags).toHaveLength(2)
  await choose(urgency)
  await expect(choose(stages)).rejects.toThrow('没有权限使用此标签组')
  expect(await isOffered('李晓明', '秋季新品发布会')).toBe(true)
  expect(await isOffered('李晓明', '2027 年度预算')).toBe(false)
})

test('an event shows what its contents say by now, of whichever of them', async () => {
  const object = { idCode: demoId(EventClass.Event, '2027 年度预算') }
  const add = bff<unknown, ContentLink>('kelbo.base.settings.bff.content.addTagContent')
  const tagGroup = await groupOf('优先级')
  const titles = async () => (await call('李晓明', getEventSelf, { object })).tags!.map(({ title }) => title)
  const choose = async (...chosen: string[]) => {
    const link = await call('周敏', add, { object })
    const content = link.content as { idCode: string }
    await call('周敏', codes.setContentTagGroup, { object: { ...content, tagGroup } })
    const tags = tagGroup.tags.filter(({ title }) => chosen.includes(title))
    await call('周敏', codes.setContentTags, {
      vars: { object: content, event: object, tags, groupTags: tagGroup.tags },
    })
    return { idCode: link.idCode }
  }
  const urgent = await choose('紧急')
  const both = await choose('紧急', '重要')
  await choose()
  expect(await titles()).toEqual(['紧急', '重要'])
  await call('周敏', setLinkPrivate, { object: both, vars: { isPrivate: 1 } })
  expect(await titles()).toEqual(['紧急'])
  await call('周敏', deleteContent, { object: urgent })
  expect(await titles()).toEqual([])
})

test('tags that are copied into another workspace stay when they are deleted in their own', async () => {
  const target = await call('李晓明', newEvent, { vars: { _tenant: { idCode: workspaceId('客户成功部') } } })
  const task = { idCode: demoId(EventClass.Event, '秋季新品发布会 邀请函设计与寄送') }
  await call('李晓明', copyEvents, { target, copyList: [task] })
  await call('周敏', codes.deleteTag, { vars: { object: { idCode: demoId('kelbo.tag.Tag', '物料') } } })
  const [copy] = (await call('李晓明', getProjectTree, { object: target })).children!
  const { tags } = await call('李晓明', getEventSelf, { object: copy! })
  const { contentLinks } = await call('李晓明', getEventContentLinks, { object: copy! })
  const { content } = contentLinks.find(({ contentClassCode }) => contentClassCode === codes.TAG_CONTENT)!
  expect([tags, content!.tags as TagItem[]].map(list => list!.map(({ title }) => title))).toEqual([['物料'], ['物料']])
})
