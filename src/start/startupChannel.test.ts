import { expect, test } from 'vitest'
import { notifications, type NotificationChannel } from '@/kit/notifications'
import { fakeDevice, hearVoices } from '@/kit/testing'
import { checkMessageChannel } from './startupChannel'

const chat = { id: '1', name: '即时消息' }
const other = { id: '2', name: '其他', importance: 0 }

test.each<[string, NotificationChannel[], string]>([
  ['OPPO', [other], 'created 110910'],
  ['realme', [{ ...chat, importance: 3 }], ''],
  ['HUAWEI', [], ''],
  ['HUAWEI', [{ ...chat, importance: 0 }], 'settings'],
])('%s with the channels %j: %s', async (maker, channels, expected) => {
  hearVoices()
  let done = ''
  fakeDevice(notifications, {
    channels: async () => channels,
    createChannel: async id => void (done = `created ${id}`),
    openSettings: async () => void (done = 'settings'),
  })
  await checkMessageChannel(maker)
  expect(done).toBe(expected)
})
