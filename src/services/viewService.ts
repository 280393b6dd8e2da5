import { navigateTo, redirectTo } from '@/kit/pages'
import type { PageHandle } from '@/kit/pages/types'
import * as voices from '@/kit/voices'
import type { ViewRecord } from '@/model/actions'
import { DC } from './dc'
import { getEventChannal } from './dialogs'
import { Failure } from './failure'
import { qnLogs } from './logs'
import { loadOptions, routeOf, type DialogConfigure, type DialogParams, type PageInfo } from './pageInfo'

export interface CardView {
  viewPath?: string
  group?: string
  tag?: string
  /** the name of the page's popup container; "popupCardContainer" when absent */
  container?: string
}

export const viewService = {
  getEventChannal,

  /** Opens a card in a popup container of the sender's page; it answers through the `events` of its parameters. */
  popupCard(sender: PageHandle, view: CardView, params: DialogParams = {}, options: Record<string, unknown> = {}) {
    const { container = 'popupCardContainer', ...shown } = view
    sender.popups.get(container)?.popup(shown, params as Record<string, unknown>, options)
  },

  async gotoPage(configure: DialogConfigure, { object, vars = {} }: DialogParams, view: ViewRecord) {
    const routeType = view.routeType ?? DC.RouteType.navigateTo
    if (routeType === DC.RouteType.openMP) throw new Failure('此页面只能在手机应用中打开')
    const info = { subject: DC.getSubject(), object, vars, view, configure, events: {} } as PageInfo
    const open = routeType === DC.RouteType.redirectTo ? redirectTo : navigateTo
    await open({ url: routeOf(view.viewPath ?? ''), options: { ...vars, ...loadOptions(info) } })
  },

  showLoading: ({ title, mask }: { title?: string; mask?: boolean } = {}) => voices.showLoading(title, { mask }),
  hideLoading: () => voices.hideLoading(),

  onUniMPEventReceive(event: string, data: unknown) {
    qnLogs.log('onUniMPEventReceive', event, data)
  },
}
