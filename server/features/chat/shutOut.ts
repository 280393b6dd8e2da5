import { queryShutOut } from '@/model/messages'
import { answer } from '../../answers'
import { breaks } from '../../turns'
import { eventRows, Role, roleIn } from '../events/access'
import { personBrief, readersOf, roomFor } from './rooms'

/** Whoever sends an event knows before who will only hear that he may not open it. */
answer(queryShutOut, async call => {
  const { server, user, vars } = call
  const events = eventRows(server, vars.events ?? []).filter(event => roleIn(call, event) > Role.none)
  const inRoom = () => readersOf(call, roomFor(call, { idCode: vars.topic }).row.idCode).map(person => person.user)
  const pause = breaks()
  const shutOut: string[] = []
  for (const idCode of vars.users?.length ? vars.users : inRoom()) {
    await pause()
    const isOut = events.some(event => roleIn({ server, user: { idCode } }, event) === Role.none)
    if (isOut && idCode !== user.idCode) shutOut.push(idCode)
  }
  return shutOut.map(idCode => personBrief(call, idCode))
})
