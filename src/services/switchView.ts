import { redirectTo } from '@/kit/pages'
import { topEntry } from '@/kit/pages/stack'
import type { ViewRecord } from '@/model/actions'
import type { Subject } from './dc'
import { getPageInfo, loadOptions, routeOf, type PageInfo } from './pageInfo'

export interface ViewSwitch {
  subject: Subject
  object: { idCode?: string; classCode?: string[]; title?: string }
  vars: Record<string, unknown>
  views: ViewRecord[]
  viewIndex: number
  view: ViewRecord
}

/** Shows another view in place of the page in front. Its opener keeps listening, and hears of the end only once. */
export async function switchView({ object, ...shown }: ViewSwitch) {
  const { handle, onClosed } = topEntry()!
  const { classCode: classCodes, ...rest } = object
  const info = { ...getPageInfo(handle.options), ...shown, object: { ...rest, classCodes } } as PageInfo
  const { title, viewPath = '' } = shown.view
  await redirectTo({ url: routeOf(viewPath), options: loadOptions(info), title, events: handle.events, onClosed })
}
