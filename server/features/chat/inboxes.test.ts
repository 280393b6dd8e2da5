import { expect, test } from 'vitest'
import * as codes from '@/model/messages'
import { personId } from '../../demo/people'
import { startTeam } from '../../testTeam'
import { addRoom } from './rooms'

const team = startTeam()
const { call } = team

test('whoever has read on in a long list of rooms gets all of them anew', async () => {
  const caller = { server: team.server, db: team.server.db, user: { idCode: personId('周敏') } }
  for (let n = 0; n < 101; n++) {
    const topic = addRoom(caller, { kind: 'group', creator: personId('周敏'), members: [personId('周敏')] })
    await call('周敏', codes.readInbox, { object: { idCode: topic } })
  }
  expect((await call('周敏', codes.getInboxes, { vars: { size: 101 } })).boxes).toHaveLength(101)
})

test('a room of two that somebody hid still tells him whom he writes to', async () => {
  const pair = await call('何佳怡', codes.getPrivateTopic, { object: { idCode: personId('孙浩然') } })
  await call('孙浩然', codes.hideInbox, { object: pair })
  expect((await call('孙浩然', codes.getInboxes, { vars: {} })).boxes.map(({ topic }) => topic.idCode)).not.toContain(
    pair.idCode,
  )
  expect(await call('孙浩然', codes.getInbox, { object: pair })).toMatchObject({ other: { name: '何佳怡' } })
})
