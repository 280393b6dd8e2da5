import { expect, test } from 'vitest'
import type { Message } from '@/model/messages'
import { replacedBy } from './messageOrder'

test('what was taken back is gone where it is quoted too', () => {
  const said = { idCode: 'm@1', classCodes: ['said'] } as Message
  const recalled = { ...said, classCodes: ['cancelled'] }
  const [answer, other] = [{ idCode: 'm@2', preMessage: said }, { idCode: 'm@3' }] as [Message, Message]
  expect([said, answer, other].map(replacedBy(recalled))).toEqual([
    recalled,
    { ...answer, preMessage: recalled },
    other,
  ])
})
