import { currentPage, navigateTo, redirectTo } from '@/kit/pages'
import type { BackFrom, Handlers, OpenOptions, PageHandle } from '@/kit/pages/types'
import { DC } from './dc'
import { Failure, showFailure } from './failure'
import { loadOptions, routeOf, type DialogConfigure, type DialogParams } from './pageInfo'

/** The dialog frame of the wide layout, which every page has under the name "frmGeneralDialog". */
export interface DialogFrame {
  /** False when there is no such page. */
  showDialog(configure: DialogConfigure, page: Omit<OpenOptions, 'url'> & { route: string }): boolean
}

/**
 * An opener often waits for its dialog's answer. When the user leaves with a back press and nothing was answered, the
 * opener hears "cancel", else "close", else "back", once. A dialog that closes itself may still answer later.
 */
export function answered(events: Handlers = {}) {
  let silent = true
  const handlers: Handlers = {}
  for (const [name, handler] of Object.entries(events)) {
    if (!handler) continue
    handlers[name] = data => {
      silent = false
      return handler(data)
    }
  }
  const onClosed = (from: BackFrom) => {
    if (from === 'backbutton' && silent) (handlers.cancel ?? handlers.close ?? handlers.back)?.()
  }
  return { handlers, onClosed }
}

/**
 * Opens a dialog as a page of its own, and in the wide layout in the frame of the page that the user sees. One that takes
 * the place of its opener's page is a page there too.
 */
export function showDialog(
  _sender: PageHandle | null | undefined,
  configure: DialogConfigure = {},
  params: DialogParams = {},
) {
  const viewPath = params.view?.viewPath
  if (!viewPath) return showFailure(new Failure('没有找到页面'))
  const { handlers: events, onClosed } = answered(params.events)
  const info = { subject: DC.getSubject(), ...params, events, vars: params.vars ?? {}, configure }
  const title = params.view?.title ?? configure.title
  const page = { options: loadOptions(info as never), title, events, onClosed }
  const route = routeOf(viewPath)

  const replaces = configure.routeType === DC.RouteType.redirectTo
  const frame = currentPage()?.refs.get('frmGeneralDialog') as DialogFrame | undefined
  if (DC.isWideMode && !replaces && frame?.showDialog(configure, { ...page, route })) return

  const open = replaces ? redirectTo : navigateTo
  open({ ...page, url: route }).catch(error => {
    showFailure(error, '没有找到页面')
    onClosed('backbutton')
  })
}

/** Opens a dialog for the one thing that it confirms. Rejects without a reason when the user leaves it. */
export const askDialog = <Answer>(params: DialogParams, configure?: DialogConfigure) =>
  new Promise<Answer>((confirm, left) => {
    const leave = () => left()
    const events = { confirm, cancel: leave, close: leave, back: leave }
    showDialog(params.sender, configure, { ...params, events })
  })

/** A channel to whoever opened the page, or null when nobody listens. */
export const getEventChannal = (page: PageHandle) =>
  Object.keys(page.events).length ? { emit: (name: string, data?: unknown) => page.notice(name, data) } : null
