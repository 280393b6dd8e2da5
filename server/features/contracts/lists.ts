import { GroupSovf } from '@/model/constants'
import * as codes from '@/model/contracts'
import type { SignedEvent } from '@/model/contracts'
import { EventClass } from '@/model/eventClasses'
import { getBeingId } from '@/model/objects'
import { answer, refuse, type Call } from '../../answers'
import { clientAction, MenuGroup, menu } from '../../menus'
import { pageOf } from '../../paging'
import { contractsOf, IS_OPEN, type ContractRow } from './tables'
import { eventFor, eventRow, Role, roleIn } from '../events/access'
import { eventReader } from '../events/eventReader'
import { classCodesOf, iso } from '../events/records'

function snapshotsOf(call: Call, event: { idCode?: string }, limit?: number, offset?: number) {
  const { row } = eventFor(call, event)
  const reader = eventReader(call)
  return contractsOf(call.server, row.idCode, call.user.idCode, limit, offset).map(({ snapshot }) => {
    const { idCode, classCodes, title, creator, createTime } = reader.self(eventRow(call.server, snapshot)!)
    return { idCode, classCodes, title, creator, createTime }
  })
}
answer(codes.querySnapshots, call => snapshotsOf(call, call.vars))

answer(codes.getSnapshots, call => {
  const { object, limit, offset } = call.vars
  return snapshotsOf(call, object, ...pageOf({ from: offset, size: limit }))
})

/** Of each event that the user signs the last contract counts, and one that still waits before others. */
const SIGNED = `SELECT contracts.*, max(sentTime + ${IS_OPEN} * 1e15) FROM contracts JOIN contractSigners USING (content)
    JOIN events ON events.idCode = contracts.event
  WHERE user = ?1 AND sentTime IS NOT NULL
    AND EXISTS (SELECT 1 FROM contractsPutAway AS away WHERE away.user = ?1 AND away.event = contracts.event) = ?2
  GROUP BY contracts.event ORDER BY sentTime DESC LIMIT ?3 OFFSET ?4`

/** The user's own record of the event. */
const entryOf = (event: string) => `${EventClass.Aux}@${getBeingId(event)}`
const eventOf = (entry?: string) => `${EventClass.Event}@${getBeingId(entry)}`

const signed =
  (state: number) =>
  ({ server, db, user, vars }: Call<{ from: number; size: number }>): SignedEvent[] =>
    db.all<ContractRow>(SIGNED, user.idCode, state, ...pageOf(vars)).map(contract => {
      const event = eventRow(server, contract.event)!
      const snapshot = eventRow(server, contract.snapshot)!
      // who can't open the event any more finds what he signed
      const shown = roleIn({ server, user }, event) > Role.none ? event : snapshot
      const states = classCodesOf(snapshot).filter(code => contractStates.includes(code))
      const main = {
        idCode: shown.idCode,
        classCodes: [...new Set([...classCodesOf(shown), ...states])],
        title: shown.title,
        createTime: iso(contract.sentTime!),
      }
      return { idCode: entryOf(event.idCode), classCodes: [EventClass.Aux], state, main }
    })
const contractStates: string[] = Object.values(codes.ContractState)
answer(codes.querySigned, signed(0))
answer(codes.querySignedFinished, signed(1))

/** Also whoever can't open the event any more. */
answer(codes.archiveSigned, ({ db, user, object }) => {
  const event = eventOf(object.idCode)
  const isSigner = db.get(
    'SELECT 1 FROM contracts JOIN contractSigners USING (content) WHERE event = ? AND user = ?',
    event,
    user.idCode,
  )
  if (!isSigner) refuse('签约不存在或已被取消', 'contract.notFound')
  db.insert('contractsPutAway', { user: user.idCode, event }, 'ignore')
})
answer(codes.restoreSigned, ({ db, user, object }) => {
  db.run('DELETE FROM contractsPutAway WHERE user = ? AND event = ?', user.idCode, eventOf(object.idCode))
})

menu({ group: GroupSovf.menu, tag: EventClass.Event }, ({ server, user, object }) =>
  object.idCode && contractsOf(server, object.idCode, user.idCode, 1).length
    ? [
        clientAction('apps/common/gotoPage', '签约记录', 'ea14', 62, {
          defaultParameters: { view: { viewPath: 'durationevent/pages/FrmEventConfirmedList', title: '签约' } },
          clientOptions: { menuGroup: MenuGroup.look, noChange: true },
        }),
      ]
    : [],
)
