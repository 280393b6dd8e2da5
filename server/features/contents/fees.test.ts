import { expect, test } from 'vitest'
import { bff } from '@/model/codes'
import { EventClass } from '@/model/eventClasses'
import type { ContentLink } from '@/model/events'
import { getFee, setFee } from '@/model/fees'
import { demoId } from '../../demo/ids'
import { startTeam } from '../../testTeam'

const { call } = startTeam()

test('members set a fee, others only see it', async () => {
  const addFee = bff<void, ContentLink>('kelbo.base.settings.bff.content.addFeeContent')
  const { idCode } = (await call('周敏', addFee, { object: { idCode: demoId(EventClass.Event, '城南门店翻新') } }))
    .content!
  const fee = { idCode, total: 1234.5, unit: '元', precision: 2, remark: '1,234.50元' }
  await call('赵一帆', setFee, { object: fee, vars: fee })
  expect(await call('李晓明', getFee, { object: { idCode } })).toMatchObject({ ...fee, setting: false })
  await expect(call('何佳怡', setFee, { object: fee, vars: fee })).rejects.toThrow('没有权限')
  await expect(call('周敏', setFee, { vars: { ...fee, precision: 101 } })).rejects.toThrow('小数位数不正确')
})
