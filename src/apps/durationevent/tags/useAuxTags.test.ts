// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { network } from '@/kit/http'
import { hearVoices } from '@/kit/testing'
import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/followed'
import { actAs } from '@/services/testing'
import { demoId } from '../../../../server/demo/ids'
import { startTeam } from '../../../../server/testTeam'
import { useAuxTags } from './useAuxTags'

const team = startTeam()

test('an event whose tags couldn’t be loaded shows none to be ticked and saved in their place', async () => {
  hearVoices()
  actAs(team, '周敏')
  const event = { idCode: demoId(EventClass.Event, '城南门店翻新') }
  await team.call('周敏', codes.upsertAuxTag, { object: { title: '本周' } })
  const [tag] = await team.call('周敏', codes.queryAuxTags, { vars: { subjectId: '' } })
  await team.call('周敏', codes.updateAuxTags, { object: event, vars: { tags: [tag!] } })
  const { fetch } = network
  network.fetch = (url, call) =>
    url.includes(codes.queryEventAuxTags) ? Promise.reject(new TypeError('lost')) : fetch(url, call)
  const tags = useAuxTags(event)
  await expect.poll(() => tags.status.value).toBe('more')
  network.fetch = fetch
  await tags.load()
  expect([tags.status.value, [...tags.selected.value]]).toEqual(['noMore', [tag!.idCode]])
})
