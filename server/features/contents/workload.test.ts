import { expect, test } from 'vitest'
import { bff } from '@/model/codes'
import { EventClass } from '@/model/eventClasses'
import type { ContentLink } from '@/model/events'
import * as codes from '@/model/workload'
import type { WorkloadDetail } from '@/model/workload'
import { demoId } from '../../demo/ids'
import { startTeam, type Name } from '../../testTeam'

const team = startTeam()
const { call } = team
const project = { idCode: demoId(EventClass.Event, '城南门店翻新') }
const addWorkload = bff<void, ContentLink>('kelbo.base.settings.bff.content.addWorkload')

async function newWorkload(amount: number) {
  const { idCode } = (await call('李晓明', addWorkload, { object: project })).content!
  const set = (vars: object) =>
    call('李晓明', codes.setWorkload, { object: { idCode }, vars: { idCode, amount, progress: 0, ...vars } })
  await set({ unit: '米' })
  const load = () => call('李晓明', codes.getWorkload, { object: { idCode }, vars: { idCode } })
  const report = (name: Name, done: number) =>
    call(name, codes.addWorkloadDetail, {
      vars: { id: 'x', idCode: '', owner: { idCode }, amount: done } satisfies WorkloadDetail,
    })
  return { idCode, set, load, report }
}

test('reports add up to what is done, until somebody sets that himself', async () => {
  const { idCode, set, load, report } = await newWorkload(3)
  const first = await report('赵一帆', 0.1)
  expect(first.object.creator!.name).toBe('赵一帆')
  await report('孙浩然', 0.2)
  expect(await load()).toMatchObject({ currAmount: 0.3, progress: 10 })

  await call('李晓明', codes.setWorkloadDetail, { vars: { ...first.object, amount: 3.4 } })
  expect(await load()).toMatchObject({ currAmount: 3.6, progress: 120 })
  const { workload } = await call('李晓明', codes.delWorkloadDetail, { object: first.object })
  expect(workload).toMatchObject({ currAmount: 0.2, progress: 6.7 })

  // a phone that doesn't know of the latest reports is wrong about the progress
  await set({ amount: 4, progress: 90 })
  const known = await load()
  expect(known).toMatchObject({ currAmount: 0.2, progress: 5 })
  expect(known.details).toHaveLength(1)
  await set({ amount: 4, progress: 50, currAmount: 2 })
  expect(await load()).toMatchObject({ currAmount: 2, progress: 50, details: [] })
  await expect(report('何佳怡', 1)).rejects.toThrow('没有权限')
  await expect(report('赵一帆', -1)).rejects.toThrow('请输入正确的数量')

  await report('赵一帆', 1)
  team.server.db.run('DELETE FROM contentLinks WHERE content = ?', idCode)
  expect(team.server.db.all('SELECT 1 FROM workloadReports WHERE workload = ?', idCode)).toEqual([])
})
