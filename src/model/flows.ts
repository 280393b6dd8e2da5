import type { ActionRecord } from './actions'
import { bff, query, type BffCode } from './codes'
import type { UserRecord } from './objects'

/** What an owner of a step may do. `output` names the server's action, or one of the client's own. */
export interface FlowAction {
  name: string
  output: ActionRecord & { type?: 'primary' | 'danger' }
}

/** What one owner of a step has done with it. */
export interface ActionLog {
  idCode: string
  owner: UserRecord
  viewed: boolean
  finished: boolean
}
export interface FlowStep {
  node?: { actions?: FlowAction[] }
  actionLogs?: ActionLog[]
}
export interface FlowBill {
  /** the active one first */
  stepList?: FlowStep[]
  /** the steps so far */
  stepList2?: FlowStep[]
  /** who is asked after the active one */
  nextOwners?: UserRecord[]
}

export const queryActiveStep = query<{ idCode: string }, { bill: FlowBill }>(
  'kelbo.config.eventflow.tpl.getEventFlowActivedStep',
)

/** `object` of each is the user's log in the active step. */
const action = 'kelbo.config.eventflow.bff.action'
export const viewStep = bff(`${action}.view`)
/** Takes away an application that its maker opened and wrote nothing in. Any other one stays. */
export const dropUnusedFlow = bff('kelbo.config.eventflow.bff.event.dropUnused')

interface StepVars {
  /** the user's opinion */
  remark: string
  actionName?: string
  aux?: { idCode: string }
}
export const passStep = bff<StepVars>(`${action}.pass`)
export const returnStep = bff<StepVars>(`${action}.back`)
export const closeFlow = bff<StepVars>(`${action}.close`)
export type StepCode = BffCode<StepVars>
