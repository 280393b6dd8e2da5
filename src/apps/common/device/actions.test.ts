// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { device } from '@/kit/device'
import { permissions, type Guarded } from '@/kit/permissions'
import { fakeDevice, hearVoices } from '@/kit/testing'
import { requestPermissions } from '../actions'

const [CAMERA, AUDIO, STORAGE, CALL] = ['CAMERA', 'RECORD_AUDIO', 'READ_EXTERNAL_STORAGE', 'CALL_PHONE'].map(
  name => `android.permission.${name}`,
) as [string, string, string, string]
const settings = '操作权限已被拒绝，请手动前往设置'

test.each([
  { system: 'android', camera: 'prompt', says: 'granted', answer: 1, cards: 2 },
  { system: 'android', camera: 'prompt', says: 'prompt', answer: 0, cards: 2 },
  { system: 'android', camera: 'prompt', says: 'denied', answer: -1, cards: 2, question: settings },
  { system: 'android', camera: 'denied', says: 'granted', answer: -1, cards: 1, question: settings },
  { system: 'android', camera: 'granted', says: 'granted', answer: 1, cards: 1 },
  {
    system: 'ios',
    camera: 'prompt',
    says: 'denied',
    answer: -1,
    cards: 0,
    question: '您未开启相机权限，请在权限设置页面开启相机权限',
  },
  { system: 'ios', camera: 'prompt', says: 'granted', answer: 1, cards: 0 },
  { system: 'web', camera: 'denied', says: 'granted', answer: 1, cards: 0 },
] as const)('$system with a camera that is $camera answers $answer', async row => {
  const heard = hearVoices()
  const asked: Guarded[] = []
  let cards = 0
  let opened = 0
  fakeDevice(device, { openAppSettings: async () => void opened++ })
  fakeDevice(permissions, {
    system: row.system,
    state: async of => (of === 'camera' ? row.camera : of ? 'prompt' : 'granted'),
    ask: async of => {
      asked.push(of)
      // the purposes stand there while the phone asks
      cards = document.querySelectorAll('#per-modal section').length
      return row.says
    },
  })
  expect(await requestPermissions([CAMERA, AUDIO, STORAGE, CALL])).toBe(row.answer)
  expect(cards).toBe(row.cards)
  expect(document.querySelector('#per-modal')).toBeNull()
  expect(heard.questions).toEqual('question' in row ? [row.question] : [])
  await Promise.resolve()
  expect(opened).toBe('question' in row ? 1 : 0)
})
