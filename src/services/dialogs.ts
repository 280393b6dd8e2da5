import { navigateTo, redirectTo } from '@/kit/pages'
import type { BackFrom, Handlers, PageHandle } from '@/kit/pages/types'
import { DC } from './dc'
import { Failure, showFailure } from './failure'
import { loadOptions, routeOf, type DialogConfigure, type DialogParams } from './pageInfo'

/** The dialog frame of the wide layout, which pages place under the name "frmGeneralDialog". */
export interface DialogFrame {
  showDialog(configure: DialogConfigure, params: DialogParams, onClosed: (from: BackFrom) => void): boolean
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

export function showDialog(
  sender: PageHandle | null | undefined,
  configure: DialogConfigure = {},
  params: DialogParams = {},
) {
  const { handlers, onClosed } = answered(params.events)
  const record = { ...params, events: handlers }

  const frame = sender?.refs.get('frmGeneralDialog') as DialogFrame | undefined
  if (DC.isWideMode && frame?.showDialog(configure, record, onClosed)) return

  const viewPath = params.view?.viewPath
  if (!viewPath) return showFailure(new Failure('没有找到页面'))
  const info = { subject: DC.getSubject(), ...record, vars: params.vars ?? {}, configure }
  const open = configure.routeType === DC.RouteType.redirectTo ? redirectTo : navigateTo
  open({ url: routeOf(viewPath), options: loadOptions(info as never), events: handlers, onClosed })
    .then(page => {
      const title = params.view?.title ?? configure.title
      if (title) page.setTitle(title)
    })
    .catch(error => {
      showFailure(error, '没有找到页面')
      onClosed('backbutton')
    })
}

/** A channel to whoever opened the page, or null when nobody listens. */
export const getEventChannal = (page: PageHandle) =>
  Object.keys(page.events).length ? { emit: (name: string, data?: unknown) => page.notice(name, data) } : null
