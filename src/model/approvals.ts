import type { Based } from './based'
import { bff, query } from './codes'
import type { DEvent } from './events'
import type { UserRecord } from './objects'

export const APPROVAL = 'kelbo.audit.content.ApproveContent'
export const APPROVAL_NODE = 'kelbo.audit.content.ApproveNode'

export interface ApproveNode {
  idCode: string
  /** from 1 */
  index: number
  user?: UserRecord
  /** -1 waits, 0 is under review, others are decided */
  state: number
  passed?: boolean
  /** why he can't answer */
  obstacle?: string
  /** the caller may have somebody else asked in his place */
  canReplace?: boolean
}

export interface ApproveLog {
  /** -1 sent back, 0 started, 1 passed */
  actionType: number
  user?: UserRecord
  remark?: string
  approveTime?: string
}

/** A chain of people who are asked for their consent, one after the other, to an event as it stands in a snapshot. */
export interface ApproveContent {
  idCode: string
  /** the event, with its members */
  source?: DEvent
  /** the snapshot that was made for the request; none before that */
  approve?: Partial<DEvent> & { idCode: string }
  approveNodes?: ApproveNode[]
  approveLogs?: ApproveLog[]
  sendRemark?: string
  sender?: UserRecord
  sendTime?: string
  /** the remark stands */
  readonly?: boolean
  canSet?: boolean
  canStart?: boolean
  canApprove?: boolean
}

type Named = { idCode: string }
const code = (name: string) => `kelbo.config.audit.bff.content.${name}`

export const getApproval = bff<Partial<ApproveContent>, ApproveContent>(code('approveContent.get'))
export const createApproval = bff<{ durationEvent: Named; approveContent: Named }, Named & { classCodes: string[] }>(
  code('approveContent.createApprove'),
)
export const setSendRemark = bff<{ object: Named; sendRemark: string } & Based<{ sendRemark: string }>>(
  code('approveContent.setSendRemark'),
)
export const startApproval = bff<{ remark: string }>(code('approveContent.start'))
export const addApprover = bff<{ index: number; user: UserRecord }>(code('approveNode.addWithUser'))
export const delApprover = bff<ApproveNode>(code('approveNode.del'))
export const replaceApprover = bff<{ user: UserRecord }>(code('approveNode.replace'))
/** `sendTime` is that of the request which the approver has read. */
interface Decision {
  remark: string
  sendTime?: string
}
export const passNode = bff<Decision>(code('approveNode.pass'))
export const denyNode = bff<Decision>(code('approveNode.deny'))

/** The node whose turn it is. */
export const nodeUnderReview = ({ approveNodes }: ApproveContent) => approveNodes?.find(({ state }) => state === 0)

/** A request as it stands in a person's lists. */
export interface ApprovalEntry {
  idCode: string
  /** the event that it is about */
  _devent?: Partial<DEvent> & { idCode: string }
  /** the name of its content */
  _title?: string
  approve?: Partial<DEvent> & { idCode: string }
  /** names the request where the entry itself doesn't */
  approveContent?: Pick<ApproveContent, 'approve'>
  approveTime?: string
  sendTime?: string
}
type Page = { offset: number; limit: number }
const list = (name: string) => query<Page, ApprovalEntry>(`kelbo.config.audit.tpl.${name}`)

/** Comes whole. */
export const approvingList = list('approvingList')
export const approvedList = list('approvedList')
export const myApprovals = list('myApproveContentList')
