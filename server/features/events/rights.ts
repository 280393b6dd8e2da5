import type { ActionRecord } from '@/model/actions'
import { EventClass, EventRight, LinkRight } from '@/model/eventClasses'
import type { EventAuth } from '@/model/eventCodes'
import type { Call } from '../../answers'
import { menuOf } from '../../menus'
import { hasFixedMembers, mayJoin, moreOf, Role } from './access'
import { mayOn } from './acls'
import { hidesTitle, shownKinds } from './kinds'
import type { EventRow } from './tables'

const granted = (...codes: (string | false)[]): ActionRecord[] =>
  codes.flatMap(functionCode => (functionCode ? { functionCode } : []))

/**
 * reader     sees it                     executor  + its title and state
 * member     + works on its contents     owner     + its members
 * The owner may grant single members what executors may, but for the event's place.
 */
export function optionsOf(call: Pick<Call, 'server' | 'user'>, row: EventRow, role: Role) {
  const may = (right: string) => mayOn(call, row, role, right)
  const { noSetTitle, noManualFinish } = moreOf(row).templateSettings ?? {}
  return granted(
    role < Role.member && EventRight.readonly,
    !noSetTitle && may(EventRight.editTitle) && EventRight.editTitle,
    !noManualFinish && may(EventRight.editState) && EventRight.editState,
    role >= (row.parent ? Role.executor : Role.owner) && EventRight.editPlace,
    role < Role.member && EventRight.noCreateSubevent,
    role >= Role.owner && !hasFixedMembers(row) && EventRight.editMembers,
    mayJoin(call, row) && EventRight.joinBySelf,
    role >= Role.member && EventRight.showMessages,
    EventRight.showMenuExtend,
  )
}

export const linkOptions = (kind: string, editable: boolean) =>
  granted(
    hidesTitle(kind) && LinkRight.hideTitle,
    ...(editable ? [LinkRight.editTitle, LinkRight.editContent, LinkRight.customMenu, LinkRight.editOrder] : []),
  )

/** Everything that the caller may do on an event. Features add to the lists with `menu({ group: 'cmd.content' }, …)`. */
export function authOf(call: Call, row: EventRow, role: Role): EventAuth {
  const { templateSettings = {} } = moreOf(row)
  const lists = (group: string) =>
    menuOf({ ...call, object: { idCode: row.idCode }, group, tag: EventClass.Event, view: {} })
  const writes = role >= Role.member
  return {
    _settings: {
      option: optionsOf(call, row, role),
      'cmd.content': writes ? lists('cmd.content') : [],
      'cmd.action': writes ? lists('cmd.action') : [],
      'option.eventContent': shownKinds(),
      'style.tag': lists('style.tag'),
    },
    _templateSettings: templateSettings,
  }
}
