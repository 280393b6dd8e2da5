import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { getEventSelf, publishEvent, setEventSettings } from '@/model/eventCodes'
import * as codes from '@/model/followed'
import { isClass } from '@/model/objects'
import { demoId } from '../../demo/ids'
import { startTeam, type Name } from '../../testTeam'

const { call } = startTeam()
const event = { idCode: demoId(EventClass.Event, '城南门店翻新') }

const tags = (name: Name) => call(name, codes.queryAuxTags, { vars: { subjectId: '' } })
const addTag = async (name: Name, title: string) => {
  await call(name, codes.upsertAuxTag, { object: { title } })
  return (await tags(name)).at(-1)!
}
const put = (name: Name, ...chosen: { idCode: string }[]) =>
  call(name, codes.updateAuxTags, { object: event, vars: { tags: chosen } })
const followed = async (name: Name) =>
  (await call(name, codes.queryFollowed, { vars: { subjectIdCode: '', offset: 0 } })).map(({ title, _tags }) => [
    title,
    _tags!.map(tag => tag.name).join(' '),
  ])
const isTopped = async (name: Name) => isClass(await call(name, getEventSelf, { object: event }), EventClass.Topped)

test('an event is followed for as long as one of the user’s own tags is on it', async () => {
  const [often, soon] = [await addTag('李晓明', '常看'), await addTag('李晓明', '快了')]
  const foreign = await addTag('赵一帆', '常看')
  await put('李晓明', often, soon, foreign)
  expect(await followed('李晓明')).toEqual([['城南门店翻新', '常看 快了']])
  expect([await isTopped('李晓明'), await isTopped('赵一帆')]).toEqual([true, false])

  await call('李晓明', codes.removeAuxTag, { object: soon })
  expect(await followed('李晓明')).toEqual([['城南门店翻新', '常看']])
  await expect(call('赵一帆', codes.removeAuxTag, { object: often })).rejects.toThrow('分类不存在')
  await call('李晓明', codes.removeAuxTag, { object: often })
  expect(await followed('李晓明')).toEqual([])

  const again = await addTag('李晓明', '再看')
  await put('李晓明', again)
  await put('李晓明')
  expect(await isTopped('李晓明')).toBe(false)
  await put('李晓明', again)
  expect(await followed('李晓明')).toEqual([['城南门店翻新', '再看']])
  await expect(put('何佳怡', again)).rejects.toThrow('不存在')
})

test('a followed task is gone from the list while a visitor may not enter it', async () => {
  const site = { idCode: demoId(EventClass.Event, '官网与小程序改版') }
  const object = { idCode: demoId(EventClass.Event, '官网与小程序改版 旧链接跳转对照表') }
  await call('王雨桐', publishEvent, { object: site })
  for (const name of ['何佳怡', '孙浩然'] as const)
    await call(name, codes.updateAuxTags, { object, vars: { tags: [await addTag(name, '常看')] } })
  const titles = async (name: Name, allowEnterChildren: boolean) => {
    await call('王雨桐', setEventSettings, { object: site, vars: { settings: { allowEnterChildren } } })
    return (await followed(name)).map(([title]) => title)
  }
  const shown = ['旧链接跳转对照表']
  expect([await titles('何佳怡', true), await titles('何佳怡', false)]).toEqual([shown, []])
  expect(await titles('孙浩然', false)).toEqual(shown)
})
