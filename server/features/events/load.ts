import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import type { TitleContent } from '@/model/events'
import { answer, type Call } from '../../answers'
import { pageOf } from '../../paging'
import { heldText } from '../files/fileHolders'
import { subEventTemplateOf } from '../templates/subEventTemplates'
import { eventFor, moreOf } from './access'
import { eventReader } from './eventReader'
import { linkDetail, linkFor, linksOf } from './links'
import { authOf } from './rights'

const MAX_WINDOW = 500

function self(call: Call) {
  const { row } = eventFor(call, call.object)
  return { ...eventReader(call).self(row), ...subEventTemplateOf(call, row) }
}

function whole(call: Call) {
  const { row, role } = eventFor(call, call.object)
  const reader = eventReader(call)
  return {
    ...reader.self(row),
    ...subEventTemplateOf(call, row),
    ...authOf(call, row, role),
    members: reader.members(row.idCode),
    invitations: reader.invitations(row),
    contentLinks: linksOf(call, row, role),
  }
}

answer(codes.getEventSelf, self)
answer(codes.getEventAuth, call => {
  const { row, role } = eventFor(call, call.object)
  return authOf(call, row, role)
})
answer(codes.getEventTemplateAuth, call => ({
  _templateSettings: moreOf(eventFor(call, call.object).row).templateSettings ?? {},
}))
answer(codes.getEventContentLinks, call => {
  const { row, role } = eventFor(call, call.object)
  return { contentLinks: linksOf(call, row, role) }
})
answer(codes.getEventContentLinksByPage, call => {
  const { object, from, size } = call.vars
  const { row, role } = eventFor(call, object)
  const [window, start] = pageOf({ from, size }, { usual: 1, most: MAX_WINDOW })
  return { contentLinks: linksOf(call, row, role, start, window) }
})
answer(codes.getEventDetail, whole)
answer(codes.getTemplateDetail, whole)
answer(codes.getSnapshotDetail, whole)
// here it is worked out whenever somebody reads the event
answer(codes.updateEventState, call => void eventFor(call, call.object))
answer(codes.getLinkDetail, call => linkDetail(call, call.object))
answer(codes.queryLinkSource, call => {
  const { idCode, source } = linkDetail(call, call.vars)
  return [{ idCode, source: { ...source!, classCodes: [EventClass.Event] } }]
})

answer(codes.queryLinkInEvent, call => {
  const { row, role } = linkFor(call, call.vars)
  const members = eventReader(call).members(row.idCode)
  const contentLinks = linksOf(call, row, role)
  return [
    {
      ...linkDetail(call, call.vars),
      source: { ...eventReader(call).self(row), members, owners: members, contentLinks },
    },
  ]
})

/** The light record of an event, asked again and again while the server is still at work on it. */
answer(codes.queryEventInfo, call => {
  const { row } = eventFor(call, call.vars)
  const { idCode, classCodes, title, lastModifyTime } = eventReader(call).self(row)
  return [{ idCode, classCodes, title, lastModifyTime }]
})

answer(codes.querySubEvent, call => {
  const { row, role } = eventFor(call, call.vars)
  const reader = eventReader(call)
  return [
    {
      ...reader.cards([row]).get(row.idCode)!,
      ...authOf(call, row, role),
      members: reader.members(row.idCode),
      contentLinks: linksOf(call, row, role),
    },
  ]
})

answer(codes.queryEventMembers, call => {
  const { row } = eventFor(call, call.vars)
  const { idCode, title, creator } = eventReader(call).self(row)
  return [{ idCode, title, creator, members: eventReader(call).members(row.idCode) }]
})

answer(codes.getInvitations, call => eventReader(call).invitations(eventFor(call, call.object).row))

answer(codes.queryResult, call => {
  const { idCode } = call.vars
  const isLink = call.db.get('SELECT 1 FROM contentLinks WHERE idCode = ?1 OR content = ?1', idCode)
  // an event and a line of a list have texts of the same kind
  return [isLink ? (linkDetail(call, { idCode }).content as TitleContent) : heldText(call, idCode)]
})
