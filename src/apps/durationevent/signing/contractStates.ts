import { ContractState } from '@/model/contracts'
import { isClass } from '@/model/objects'

const { Preparing, Confirming, Cancelling, Cancelled, Confirmed } = ContractState
const states = [Preparing, Confirming, Cancelling, Cancelled, Confirmed]

const named = (names: string[]) => (object?: { classCodes?: string[] }) =>
  names[states.findIndex(state => isClass(object, state))] ?? '签约'

/** What the button of an event says about its last contract. */
export const snapshotTitle = named(['待发起', '签约中', '取消中', '已取消', '已签约'])
/** What the list of signed events says. */
export const contractLabel = named(['待发起', '确认中', '取消中', '已取消', '已确认'])
