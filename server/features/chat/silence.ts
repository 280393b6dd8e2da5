import * as codes from '@/model/messages'
import { MessageClass } from '@/model/messages'
import { answer, type Call } from '../../answers'
import { once } from '../../upgrades'
import { whenOut } from '../events/leaving'
import { roomFor, type Caller } from './rooms'
import { TopicRole } from './tables'

// Administrators of a room silence everybody else there, or one person.

const setMuted = (muted: boolean) => (call: Call) =>
  void call.db.run(
    'UPDATE topics SET muted = ? WHERE idCode = ?',
    muted,
    roomFor(call, call.object, TopicRole.administrator).row.idCode,
  )
answer(codes.muteTopic, setMuted(true))
answer(codes.unmuteTopic, setMuted(false))

export const unmute = ({ db }: Pick<Caller, 'db'>, topic: string, user: string) =>
  db.run('DELETE FROM topicMuted WHERE topic = ? AND user = ?', topic, user)

type Muting = Call<{ object: { idCode: string }; user: { idCode: string } }>
const roomToMute = (call: Muting) => roomFor(call, call.vars.object, TopicRole.administrator).row.idCode
answer(codes.muteMember, (call: Muting) => {
  const topic = roomToMute(call)
  call.db.insert('topicMuted', { topic, user: call.vars.user.idCode }, 'ignore')
})
answer(codes.unmuteMember, (call: Muting) => void unmute(call, roomToMute(call), call.vars.user.idCode))

/** Whoever was taken out and is taken in again may speak. Nobody gets his voice back by leaving. */
whenOut(({ db }, { user, by, from, isOut }) => {
  if (by === user) return
  const rooms = db.all<{ topic: string; event: string }>(
    'SELECT topic, event FROM topicMuted JOIN topics ON idCode = topic WHERE user = ? AND event IS NOT NULL',
    user,
  )
  for (const { topic, event } of rooms) if (event === from || isOut(event)) unmute({ db }, topic, user)
})

/** Whoever had opened a room of two first could silence the other one there, and block what he wrote. */
once('rooms of two that one of them administered', ({ db }) => {
  const pairs = "(SELECT idCode FROM topics WHERE kind = 'private')"
  db.run(`UPDATE topicMembers SET role = 0 WHERE topic IN ${pairs}`)
  db.run("UPDATE topics SET muted = 0 WHERE kind = 'private'")
  db.run(`DELETE FROM topicMuted WHERE topic IN ${pairs}`)
  db.run(`UPDATE messages SET state = NULL WHERE state = ? AND topic IN ${pairs}`, MessageClass.Blocked)
})
