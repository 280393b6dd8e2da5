import { drawn } from '@/kit/idle'
import { isPage, navigateTo, openPages, redirectTo, switchTab } from '@/kit/pages'
import type { Handlers, PageHandle } from '@/kit/pages/types'
import type { ViewRecord } from '@/model/actions'
import { queryViews } from '@/model/menus'
import type { ObjectRecord } from '@/model/objects'
import { executeBffAction } from './calls'
import { DC } from './dc'
import { answered } from './dialogs'
import { eventCopies } from './eventCopies/eventCopies'
import { copyOf } from './eventCopies/eventCopiesInUse'
import { isRefusal } from './failure'
import { qnLogs } from './logs'
import { loadOptions, routeOf, type PageInfo } from './pageInfo'

export interface EnterConfigure {
  /** a value of `GroupSovv` */
  group?: string
  tag?: string
  routeType?: string
  view?: ViewRecord
  events?: Handlers
}

export interface EnterParams {
  sender?: PageHandle | null
  object?: Partial<ObjectRecord> | null
  vars?: Record<string, unknown>
  view?: ViewRecord
  tenant?: { idCode?: string } | null
}

type Named = Partial<ObjectRecord> & { idCode: string }

const HOME = '/pages/apps/home/pages/FrmHome'

/**
 * How an object was shown last is kept: pages that have a copy of it open without the server, too. An event whose copy
 * can be shown doesn't wait for the server's word either; what that changes counts the next time.
 */
export async function viewsOf(
  { group = DC.GroupSovv.detailPage, tag = '' }: EnterConfigure,
  object: Named,
  quiet?: boolean,
) {
  const { idCode, classCodes } = object
  const asked = group === DC.GroupSovv.detailPage_redirect ? DC.GroupSovv.detailPage : group
  const key = [DC.getSubject().idCode, 'views', idCode, asked, tag].join()
  const kept = async () => (await eventCopies.get<ViewRecord[]>(key)) ?? []
  async function ask() {
    const { result } = await executeBffAction(queryViews, { object: { idCode, classCodes }, group: asked, tag, quiet })
    eventCopies.set(key, result ?? []).catch(error => qnLogs.log('保存视图出错', error))
    return result ?? []
  }
  if (await copyOf(object)) {
    const views = await kept().catch(() => [])
    if (views.length) {
      // nobody waits for it
      drawn()
        .then(ask)
        .catch(() => {})
      return views
    }
  }
  try {
    return await ask()
  } catch (error) {
    const views = isRefusal(error) ? [] : await kept()
    if (!views.length) throw error
    return views
  }
}

/**
 * Opens the page that shows an object. The server names the views of its class; the first one opens and the others
 * become its tabs. False when there is no page to open. Whoever chose another tab before the server answered has turned
 * to something else, and nothing opens.
 */
export async function enterField(configure: EnterConfigure, params: EnterParams = {}): Promise<boolean> {
  const given = configure.view ?? params.view
  if (given?.viewCode === 'tabBar') {
    await switchTab(HOME)
    return true
  }
  const { object, sender, vars = {}, tenant } = params
  const [tab] = openPages()
  const views = given?.viewPath
    ? [given]
    : object?.idCode
      ? await viewsOf(configure, { ...object, idCode: object.idCode })
      : []
  if (openPages()[0] !== tab) return true
  const built = views.filter(view => view.viewPath && isPage(routeOf(view.viewPath)))
  const [view] = built
  if (!view) return false

  const { handlers, onClosed } = answered(configure.events)
  const info = {
    subject: DC.getSubject(),
    object,
    vars,
    tenant,
    sender,
    view,
    views: built,
    viewIndex: 0,
    tag: configure.tag,
    events: handlers,
  } as PageInfo
  const replaces =
    configure.routeType === DC.RouteType.redirectTo || configure.group === DC.GroupSovv.detailPage_redirect
  const open = replaces ? redirectTo : navigateTo
  const { title } = view
  await open({ url: routeOf(view.viewPath!), options: loadOptions(info), title, events: handlers, onClosed })
  return true
}
