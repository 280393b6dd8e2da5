import { navigateBack as goBack } from '@/kit/pages'
import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'
import type { EnterParams } from '@/services/enterField'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'
import { plain, queryInto } from '../plainCalls'

export const getEventSelf = plain(codes.getEventSelf)
export const getEventAuth = plain(codes.getEventAuth)
export const getEventTemplateAuth = plain(codes.getEventTemplateAuth)
export const getEventContentLinks = plain(codes.getEventContentLinks)
export const getEventContentLinksByPage = plain(codes.getEventContentLinksByPage)
export const getEventDetail = plain(codes.getEventDetail)
export const getTemplateDetail = plain(codes.getTemplateDetail)
export const getSnapshotDetail = plain(codes.getSnapshotDetail)
export const getTemplateSettings = plain(codes.getTemplateSettings)

export const querySubEventDetail = queryInto(codes.querySubEvent)
export const queryEventForTree = queryInto(codes.queryEventForTree)
export const queryEventInfo = queryInto(codes.queryEventInfo, false)
export const getResult = queryInto(codes.queryResult, false)

export async function queryEventsForTree(): Promise<DEvent[]> {
  const vars = { subjectId: $utils.DC.getSubject().idCode }
  const reply = await $utils.uiService.query({ templateCode: codes.queryEventsForTree }, { vars })
  return Array.isArray(reply.result) ? reply.result : Promise.reject(reply)
}

export const queryEventDetail = (params: CallParams): Promise<Reply<DEvent>> =>
  isClass(params.object, EventClass.Template) ? getTemplateDetail(params) : getEventDetail(params)

export async function enterField(params: EnterParams): Promise<void> {
  await $utils.uiService.enterField({ group: $utils.DC.GroupSovv.detailPage }, params)
}

export async function navigateBack(params?: { delta?: number }): Promise<void> {
  await goBack(params?.delta)
}
