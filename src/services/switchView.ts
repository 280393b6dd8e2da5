import { redirectTo } from '@/kit/pages'
import { topEntry } from '@/kit/pages/stack'
import { returnTo } from '@/kit/returnTo'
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
  const { handle, onClosed, body } = topEntry()!
  const { classCode: classCodes, ...rest } = object
  const before = getPageInfo(handle.options)
  const tops = { ...before?.tops, [before?.viewIndex ?? 0]: body?.scrollTop ?? 0 }
  const info = { ...before, ...shown, tops, object: { ...rest, classCodes } } as PageInfo
  const { title, viewPath = '' } = shown.view
  await redirectTo({ url: routeOf(viewPath), options: loadOptions(info), title, events: handle.events, onClosed })
  const [now, top] = [topEntry()?.body, tops[shown.viewIndex]]
  if (now && top) returnTo(now, top)
}
