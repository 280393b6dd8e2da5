// @vitest-environment jsdom
import { createApp, h } from 'vue'
import { expect, onTestFinished, test } from 'vitest'
import { createPage, providePage } from '@/kit/pages'
import { network } from '@/kit/http'
import { hearVoices } from '@/kit/testing'
import { bff } from '@/model/codes'
import { EventClass } from '@/model/eventClasses'
import type { ContentLink } from '@/model/events'
import * as codes from '@/model/tags'
import type { TagContent } from '@/model/tags'
import { actAs } from '@/services/testing'
import { demoId } from '../../../../server/demo/ids'
import { workspaceId } from '../../../../server/demo/people'
import { startTeam } from '../../../../server/testTeam'
import { useTagGroups } from './useTagGroups'

const team = startTeam()
const event = { idCode: demoId(EventClass.Event, '城南门店翻新'), tenant: { idCode: workspaceId('山岚设计') } }
const add = bff<unknown, ContentLink<TagContent>>('kelbo.base.settings.bff.content.addTagContent')

function opened(given: Parameters<typeof useTagGroups>[0]) {
  let groups!: ReturnType<typeof useTagGroups>
  const dialog = { setup: () => void (groups = useTagGroups(given)), render: () => null }
  const app = createApp({
    setup: () => providePage(createPage({ route: '/test', close: async () => undefined })),
    render: () => h(dialog),
  })
  app.mount(document.createElement('div'))
  onTestFinished(() => app.unmount())
  return groups
}

test('who chooses the group that a colleague has just chosen leaves him his tags', async () => {
  actAs(team, '李晓明')
  const { content, idCode } = await team.call('周敏', add, { object: event })
  const object = content!
  const [tagGroup] = await team.call('周敏', codes.queryTeamGroups, { vars: event.tenant })
  const groups = opened({ content: object, event, link: { idCode } })

  await team.call('周敏', codes.setContentTagGroup, { object: { ...object, tagGroup } })
  const tags = tagGroup!.tags.slice(0, 1)
  await team.call('周敏', codes.setContentTags, { vars: { object, event, tags, groupTags: tagGroup!.tags } })
  await groups.choose(tagGroup!)
  expect(groups.group.value).toEqual(tagGroup)
  expect((await team.call('周敏', codes.getTagContent, { object })).tags).toEqual(tags)
})

test('who goes back to all groups stays there when the one that he left comes late', async () => {
  actAs(team, '周敏')
  const { content } = await team.call('周敏', add, { object: event })
  const [tagGroup] = await team.call('周敏', codes.queryTeamGroups, { vars: event.tenant })
  const groups = opened({ content: { ...content!, tagGroup }, event })
  await groups.leaveGroup()
  await expect.poll(() => groups.isLoading.value).toBe(false)
  expect(groups.group.value).toBeUndefined()
})

test('who hears no answer to his choice and makes another one isn’t told of his own as if it were a colleague’s', async () => {
  const { toasts } = hearVoices()
  actAs(team, '周敏')
  const { content, idCode } = await team.call('周敏', add, { object: event })
  const groups = opened({ content: content!, event, link: { idCode } })
  const [one, other] = await team.call('周敏', codes.queryTeamGroups, { vars: event.tenant })
  await expect.poll(() => groups.isLoading.value).toBe(false)
  const { fetch } = network
  network.fetch = async (...asked) => {
    await fetch(...asked)
    throw new TypeError('lost')
  }
  await groups.choose(one!)
  network.fetch = fetch
  toasts.length = 0
  await groups.choose(other!)
  expect(toasts).toEqual([])
  expect((await team.call('周敏', codes.getTagContent, { object: content! })).tagGroup).toEqual(other)
})
