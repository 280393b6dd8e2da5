import { SNAPSHOT_CLASSES } from '@/model/contracts'
import type { TeamServer } from '../../teamServer'
import { userRow } from '../../users'
import { notify } from '../chat/notices'
import { eventRow } from '../events/access'
import { managerOf } from '../events/owners'
import { tellSigners } from './contracts'
import { noteState, presentSigners } from './records'
import type { ContractRow } from './tables'

/**
 * What waits for a signature of somebody without an account any more goes back to its maker. Nothing counts as signed
 * because somebody has left: the others sign anew what goes out without him.
 */
export function endContracts(server: TeamServer, user: string) {
  const { db } = server
  const caller = { server, user: { idCode: user } }
  function tellMaker({ snapshot, creator }: ContractRow, text: string) {
    const { idCode, title } = eventRow(server, snapshot)!
    const about = [{ idCode, classCodes: SNAPSHOT_CLASSES, title }]
    notify(server, creator, { creator: user, title: `${text}：${title}`, about })
  }

  const OPEN = 'sentTime IS NOT NULL AND confirmedTime IS NULL'
  for (const made of db.all<ContractRow>(`SELECT * FROM contracts WHERE creator = ? AND ${OPEN}`, user)) {
    const heir = managerOf(server, eventRow(server, made.event)!)
    if (!heir) continue
    db.run('UPDATE contracts SET creator = ? WHERE content = ?', heir, made.content)
    tellMaker({ ...made, creator: heir }, '由您接管签约')
  }

  const unsigned = 'content IN (SELECT content FROM contractSigners WHERE user = ? AND confirmedTime IS NULL)'
  for (const open of db.all<ContractRow>(`SELECT * FROM contracts WHERE ${OPEN} AND ${unsigned}`, user)) {
    db.run('UPDATE contracts SET sentTime = NULL WHERE content = ?', open.content)
    db.run('UPDATE contractSigners SET confirmedTime = NULL WHERE content = ?', open.content)
    noteState(caller, { ...open, sentTime: null })
    tellMaker(open, `${userRow(server, user)?.name}已注销账号，请调整签约人后重新发起`)
  }

  const revoking = db.all<ContractRow>(
    `SELECT * FROM contracts WHERE revoking = 1 AND revokedTime IS NULL
     AND content IN (SELECT content FROM contractSigners WHERE user = ?)`,
    user,
  )
  for (const row of revoking) {
    const present = presentSigners(caller, row.content)
    if (!present.length || !present.every(({ revokedTime }) => revokedTime)) continue
    const revokedTime = Date.now()
    db.run('UPDATE contracts SET revokedTime = ? WHERE content = ?', revokedTime, row.content)
    noteState(caller, { ...row, revokedTime })
    tellSigners(caller, row, '签约已撤销')
  }
}
