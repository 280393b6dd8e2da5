import { expect, test } from 'vitest'
import { getEventContentLinks } from '@/model/eventCodes'
import * as codes from '@/model/templates'
import { workspaceId } from '../../demo/people'
import { templateId } from '../../demo/templates'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const studio = { idCode: workspaceId('山岚设计') }
const launch = { idCode: templateId('新品发布') }
const market = async (name: Name, keyword = '') =>
  (await call(name, codes.listMarket, { vars: { offset: 0, limit: 20, keyword } })).templateInfoList

test('a workspace offers a template to all others, whose administrators take it over as their own', async () => {
  await expect(call('李晓明', codes.submitTemplate, { object: launch })).rejects.toThrow()
  await call('周敏', codes.submitTemplate, { object: launch })
  const [found] = await market('林可欣', '新品')
  expect(found).toMatchObject({ title: '新品发布', tenant: { name: '山岚设计' } })

  const _tenant = { idCode: workspaceId('人力资源') }
  const vars = { templateInfoPlatform: found!, _tenant }
  await expect(call('何佳怡', codes.copyFromMarket, { vars })).rejects.toThrow()
  await call('林可欣', codes.copyFromMarket, { vars })
  const { templateInfoList } = await call('何佳怡', codes.getMyTemplateList, {
    tenant: _tenant,
    vars: { offset: 0, limit: 20, keyword: '' },
  })
  const links = async (name: Name, { publishVersion }: codes.TemplateInfo) =>
    (await call(name, getEventContentLinks, { object: publishVersion! })).contentLinks.map(({ title }) => title)
  expect(await links('何佳怡', templateInfoList[0]!)).toEqual(['任务', '当天确认'])

  await call('周敏', codes.unpublishTemplate, { tenant: studio, object: launch })
  expect(await market('林可欣', '新品')).toEqual([])
})
