import { CONFIRM_LIST } from '@/model/contracts'
import type { TeamServer } from '../../teamServer'
import { once } from '../../upgrades'
import { userRow } from '../../users'
import { notify } from '../chat/notices'
import { eventRow } from '../events/access'
import { agreements } from '../events/agreements'
import { usualTitle } from '../events/kinds'
import { whenOut } from '../events/leaving'
import { managerOf, obstacleIn } from '../events/owners'
import { THESE, treeOf, whenMoved, WHOLE } from '../events/places'
import { snapshotRecord } from '../events/snapshots'
import { tellSigners } from './contracts'
import { noteState, presentSigners, signersOf } from './records'
import type { ContractRow } from './tables'

/**
 * What waits for a signature of somebody who can't open its event any more goes back to its maker, and from a maker who
 * can't to whoever manages the event. Nothing counts as signed because somebody is gone: the others sign anew what goes
 * out without him.
 */
function settle(server: TeamServer, contract: ContractRow) {
  const { db } = server
  const event = eventRow(server, contract.event)!
  const isGone = (user: string) => !!obstacleIn(server, user, event)
  const nameOf = (user: string) => `${userRow(server, user)?.name}${obstacleIn(server, user, event)}`
  function tellMaker(user: string, text: string, maker = contract.creator) {
    const { title } = eventRow(server, contract.snapshot)!
    const about = [{ ...snapshotRecord(contract.snapshot), title }]
    notify(server, maker, { creator: user, title: `${text}：${title}`, about })
  }

  const signers = signersOf({ server }, contract.content)
  if (contract.confirmedTime) {
    const present = presentSigners({ server }, contract)
    const gone = signers.find(({ user, revokedTime }) => !revokedTime && isGone(user))
    if (!gone || !present.length || !present.every(({ revokedTime }) => revokedTime)) return
    const revokedTime = Date.now()
    db.run('UPDATE contracts SET revokedTime = ? WHERE content = ?', revokedTime, contract.content)
    noteState({ server }, { ...contract, revokedTime })
    return tellSigners({ server, user: { idCode: gone.user } }, contract, '签约已撤销')
  }

  const maker = isGone(contract.creator) ? managerOf(server, event) : undefined
  if (maker) {
    db.run('UPDATE contracts SET creator = ? WHERE content = ?', maker, contract.content)
    tellMaker(contract.creator, '由您接管签约', maker)
  }
  const gone = signers.find(({ user, confirmedTime }) => !confirmedTime && isGone(user))
  if (!gone) return
  db.run('UPDATE contracts SET sentTime = NULL WHERE content = ?', contract.content)
  db.run('UPDATE contractSigners SET confirmedTime = NULL WHERE content = ?', contract.content)
  noteState({ server }, { ...contract, sentTime: null })
  tellMaker(gone.user, `${nameOf(gone.user)}，请调整签约人后重新发起`, maker)
}

function settleAll(server: TeamServer, which = 'true', ...values: string[]) {
  const waiting = server.db.all<ContractRow>(
    `SELECT * FROM contracts WHERE sentTime IS NOT NULL AND (confirmedTime IS NULL OR revoking = 1 AND revokedTime IS NULL)
     AND ${which}`,
    ...values,
  )
  for (const contract of waiting) settle(server, contract)
}

export const endContracts = (server: TeamServer, users: string[]) =>
  settleAll(
    server,
    `(creator IN ${THESE} OR content IN (SELECT content FROM contractSigners WHERE user IN ${THESE}))`,
    JSON.stringify(users),
  )

once('contracts that waited for whoever had left', server => settleAll(server))
whenOut((server, { user }) => endContracts(server, [user]))
whenMoved((server, whole) => settleAll(server, `event IN ${WHOLE}`, whole))

agreements((server, { events }) => {
  const standing = server.db.all<ContractRow & { title: string }>(
    `SELECT contracts.*, title FROM contracts JOIN events ON idCode = snapshot
     WHERE event IN ${treeOf('?')} AND sentTime IS NOT NULL AND revokedTime IS NULL`,
    JSON.stringify(events),
  )
  return standing.map(({ content, creator, title }) => {
    const signers = signersOf({ server }, content).map(({ user }) => user)
    return { idCode: content, name: usualTitle(CONFIRM_LIST), title, people: [...new Set([creator, ...signers])] }
  })
})
