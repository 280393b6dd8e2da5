import { GroupSovf, Operation } from '@/model/constants'
import { lockEvent, unlockEvent } from '@/model/contracts'
import { EventClass } from '@/model/eventClasses'
import { answer, refuse, type Call } from '../../answers'
import { type ActionIn, eventAction, menu, MenuGroup } from '../../menus'
import { post } from '../chat/messages'
import { roomOf } from '../chat/rooms'
import { makeContract, noteState } from './records'
import { askSigners, withdraw } from './contracts'
import { pendingOf } from './tables'
import { eventFor, eventRow, inTemplate, Role, roleIn } from '../events/access'
import { isLocked, setLocked } from '../events/locks'
import type { EventRow } from '../events/tables'
import { readContents } from '../events/snapshots'
import { touch } from '../events/write'
import { aboutEvent } from '../chat/notices'

/** Where its members talk about it. */
const say = (call: Call<unknown>, row: EventRow, text: string, receivers?: string[]) =>
  post(call, {
    topic: roomOf(call, row),
    content: { text, relatedTos: [aboutEvent(row)] },
    receivers,
  })

answer(lockEvent, async call => {
  const { server, db, vars } = call
  const signers = (vars.userList ?? []).map(({ idCode }) => idCode)
  function openEvent() {
    const { row } = eventFor(call, call.object, Role.owner)
    if (isLocked(row)) refuse('事项已锁定')
    if (!signers.length) refuse('请先选择')
    if (signers.some(idCode => roleIn({ server, user: { idCode } }, row) === Role.none)) refuse('只能选择事项的成员')
    return row
  }
  const contents = await readContents(call, openEvent())
  return () => {
    const row = openEvent()
    const contract = { ...makeContract(call, row, signers, contents), sentTime: Date.now() }
    db.run('UPDATE contracts SET sentTime = ? WHERE content = ?', contract.sentTime, contract.content)
    noteState(call, contract)
    setLocked(server, row, true)
    touch(server, row, call.user.idCode)
    askSigners(call, contract, '请确认签约内容')
    say(call, row, String(vars.text ?? ''), signers)
  }
})

answer(unlockEvent, call => {
  const { row } = eventFor(call, call.object, Role.owner)
  // what was applied for is unlocked by whoever returns it
  if (!isLocked(row) || row.purpose === EventClass.FlowTask) refuse('事项没有锁定')
  // nobody signs what may change again; what all have signed stands
  for (const asked of pendingOf(call.server, row.idCode)) withdraw(call, asked)
  // one that came back is about what may change now
  call.db.run('UPDATE contracts SET isOld = 1 WHERE event = ? AND sentTime IS NULL', row.idCode)
  setLocked(call.server, row, false)
  touch(call.server, row, call.user.idCode)
  say(call, row, '事项已解锁，可以修改标题、时间、费用和要求。')
})

const entry = (name: ActionIn<'durationevent'>, text: string) =>
  eventAction(name, text, 'e6c1', 59, {
    operation: Operation.REFRESH,
    clientOptions: { menuGroup: MenuGroup.more },
  })
const locking = entry('lockEvent', '锁定并签约')
const unlocking = entry('unlockEvent', '解锁')
const lasting: string[] = [EventClass.Project, EventClass.Task, EventClass.Conference]

menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  if (!row || !lasting.includes(row.purpose) || roleIn(call, row) < Role.owner || inTemplate(call.server, row))
    return []
  return [isLocked(row) ? unlocking : locking]
})
