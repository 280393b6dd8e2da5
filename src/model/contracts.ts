import { bff, query } from './codes'
import type { EventMember } from './events'
import type { ObjectRecord, UserRecord } from './objects'

export const CONFIRM_LIST = 'kelbo.contract.content.ConfirmList'

/** How far the signing of a snapshot has come. */
export const ContractState = {
  /** made, but nobody has worked on it; it goes when its page is left */
  Unpublished: 'kelbo.contract.state.SnapshotUnpublished',
  /** its signers are chosen, but nobody was asked yet */
  Preparing: 'kelbo.contract.state.Preparing',
  Confirming: 'kelbo.contract.state.Confirming',
  Confirmed: 'kelbo.contract.state.Confirmed',
  Cancelling: 'kelbo.contract.state.Cancelling',
  Cancelled: 'kelbo.contract.state.Cancelled',
} as const

export interface Signer extends UserRecord {
  confirmed?: boolean
  /** the user himself is asked, and asked now */
  canConfirm?: boolean
}

/** Who has to sign a snapshot of an event, and who has done so. The server decides what the user may do. */
export interface ConfirmList {
  idCode: string
  source?: ObjectRecord & { members?: EventMember[] }
  confirmList?: Signer[]
  /** who has to agree when the contract is revoked */
  cancelList?: Signer[]
  /** nobody was asked yet, and the signers are being chosen */
  needSend?: boolean
  canCancel?: boolean
  confirmed?: boolean
  confirmedTime?: string
  /** when the signers were asked */
  createTime?: string
  cancelling?: boolean
  cancelled?: boolean
}

const list = 'kelbo.config.contract.bff.content.confirmList'
export const getConfirmList = bff<{ idCode?: string }, ConfirmList>(`${list}.get`)
export const addSigners = bff<{ text: string; userList: UserRecord[] }>(`${list}.addList`)
export const delSigners = bff<{ userList: { idCode: string }[] }>(`${list}.delList`)
export const sendConfirm = bff<object>(`${list}.sendConfirm`)
export const confirmContract = bff<object>(`${list}.confirm`)
export const confirmRevocation = bff<object>(`${list}.confirmCancel`)
export const withdrawContract = bff<object>(`${list}.cancel`)

/** Takes the snapshot that is to be signed. */
export const createContract = bff<object, ObjectRecord>('kelbo.config.contract.bff.event.snapshot.create')
/** Asks everybody who has signed an event's last contract to revoke it. */
export const revokeContract = bff<object>('kelbo.config.contract.bff.event.snapshot.revoke')

/** Fixes what was agreed on, and asks these people to sign it. */
export const lockEvent = bff<{ text: string; userList: UserRecord[] }>('kelbo.config.contract.bff.event.lock')
export const unlockEvent = bff<object>('kelbo.config.contract.bff.event.unlock')

export type SnapshotRow = ObjectRecord
export const querySnapshots = query<{ idCode: string }, SnapshotRow>('kelbo.config.contract.tpl.snapshot-list')
export const getSnapshots = bff<{ object: { idCode: string }; offset: number; limit: number }, SnapshotRow[]>(
  'kelbo.config.contract.bff.event.snapshot.list',
)

/** A signed event among those of one user, who may put it away. */
export interface SignedEvent {
  idCode: string
  classCodes: string[]
  /** 1: put away */
  state: number
  main?: ObjectRecord
}
type Page = { subjectIdCode: string; from: number; size: number }
export const querySigned = query<Page, SignedEvent>('kelbo.base.settings.event-list-confirmed2')
export const querySignedFinished = query<Page, SignedEvent>('kelbo.base.settings.event-list-confirmed2-finished')
export const archiveSigned = bff('kelbo.base.settings.bff.event.finish_aux')
export const restoreSigned = bff('kelbo.base.settings.bff.event.unfinish_aux')
