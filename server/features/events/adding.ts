import type { ActionRecord } from '@/model/actions'
import { bff } from '@/model/codes'
import { FunctionType, Operation } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import type { ContentLink } from '@/model/events'
import { answer, type Call } from '../../answers'
import { menu } from '../../menus'
import { eventFor, eventRow, Role } from './access'
import { contentKind, type ContentKind, type KindRules } from './kinds'
import { linkDetail } from './links'
import { isAgreed, refuseAgreed } from './locks'
import { singleIn } from './singles'
import type { EventRow } from './tables'
import { addContent, touch } from './write'

interface Tool extends KindRules {
  /** as the event's tool box says, if that isn't its usual title */
  name?: string
  order: number
  /** what a new one holds */
  data?: Record<string, unknown>
  badgeText?: string
  /** the class of the whole event, for what only makes sense there */
  onlyIn?: string
  /** whether the workspace has something for it; otherwise it isn't offered */
  isOfUse?: (call: Call, whole: EventRow) => boolean
}

const last = (classCode: string) => classCode.slice(classCode.lastIndexOf('.') + 1)

type Adding = Call<{ index?: number }>
const adders = new Map<string, (call: Adding) => ContentLink>()
/** Adds a content of a kind to the event that a call names, or finds the one that it has. */
export const addOf = (classCode: string, call: Call) => adders.get(classCode)!({ ...call, vars: {} })

/** Makes a kind of content visible, and lets members add it from the event's tool box. */
export function addableKind(classCode: string, kind: ContentKind, tool: Tool) {
  const { name = kind.title, order, single, answers, data, badgeText, onlyIn, isOfUse } = tool
  contentKind(classCode, kind, order, { single, answers })
  const code = bff<{ index?: number }, ContentLink>(`kelbo.base.settings.bff.content.add${last(classCode)}`)

  const add = (call: Adding) => {
    const { server, user, vars } = call
    const { row } = eventFor(call, call.object, Role.member)
    const known = singleIn(server, row.idCode, classCode, user.idCode)
    if (known) return linkDetail(call, known)
    refuseAgreed(server, row, classCode)
    const position = Number.isFinite(vars.index) ? vars.index : null
    const made = addContent(server, {
      event: row.idCode,
      kind: classCode,
      creator: user.idCode,
      position,
      data,
    })
    touch(server, row, user.idCode)
    return linkDetail(call, made)
  }
  adders.set(classCode, add)
  answer(code, add)

  const action: ActionRecord = {
    functionCode: code,
    functionType: FunctionType.Bff,
    name,
    icon: kind.icon,
    order,
    operation: Operation.REFRESH,
    clientOptions: {
      contentClassCode: classCode,
      contentPosition: kind.contentPosition,
      badgeText,
      refreshParams: { autoFocus: true, autoEditing: true },
    },
  }
  const isOffered = (call: Call) => {
    const row = eventRow(call.server, call.object.idCode)
    if (isAgreed(call.server, row, classCode)) return false
    if (!onlyIn && !isOfUse) return true
    const whole = eventRow(call.server, row?.root) ?? row
    return !!whole && (!onlyIn || whole.purpose === onlyIn) && (!isOfUse || isOfUse(call, whole))
  }
  menu({ group: 'cmd.content', tag: EventClass.Event }, call => (isOffered(call) ? [action] : []))
}
