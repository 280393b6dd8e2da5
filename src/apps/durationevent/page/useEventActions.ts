import { dispatchPath } from '@/apps/actions'
import { useActionRun } from '@/components/page/useActionRun'
import { navigateBack, usePage } from '@/kit/pages'
import type { ActionRecord } from '@/model/actions'
import type { ContentLink, DEvent } from '@/model/events'
import { $utils } from '@/services'
import { Failure, isRefusal } from '@/services/failure'
import { allLinks, type EventContext, type RefreshOptions } from '@/event/eventContext'
import { DEventUtils } from '@/event/utils'
import { newIndex } from '../contents/contentOrder'

const { DC, qnLogs, uiService } = $utils

/** What a menu or a tool reports when it has run. */
export interface Ran {
  action: ActionRecord
  params?: { object?: object; vars?: object; events?: { onGetFocus?(event: DEvent, result: unknown): unknown } }
  status: string
  result?: { idCode?: string } | null
}

const positionOf = ({ contentClassCode = '' }: ContentLink) =>
  Number(uiService.getEventContentSetting(contentClassCode)?.contentPosition) || 0

/** Runs the server's actions on an event, and does what follows them on its page. */
export function useEventActions(event: DEvent, page: Pick<EventContext, 'changed' | 'refresh'>) {
  const sender = usePage()

  /** A new content is shown to whoever made it. */
  function refreshOptions({ action, params, result }: Ran): RefreshOptions | undefined {
    const options = action.clientOptions?.refreshParams as RefreshOptions | undefined
    if (!options?.autoFocus && !options?.autoEditing) return options
    const made = (params?.events?.onGetFocus?.(event, result) ?? result) as { idCode?: string } | null
    if (!made?.idCode) return options
    // it was filled, and shows what has come with that
    if (made.idCode === event.idCode) return { ...options, known: allLinks(event).map(({ idCode }) => idCode) }
    const { autoEditing } = options
    const cardId = DEventUtils.getCardId(made as { idCode: string })
    return { ...options, focusCtl: { cardId, focusId: made.idCode, autoEditing } }
  }

  function ended(ran: Ran) {
    const { action, params, status } = ran
    if (status !== DC.ResultStatus.OK) return qnLogs.log('服务端异常状态处理', ran)
    const { noChange, changeMode, clientFunctionCode } = action.clientOptions ?? {}
    if (!noChange) page.changed(changeMode as number | undefined)
    if (clientFunctionCode)
      dispatchPath(clientFunctionCode as string, params).catch(error => qnLogs.log(clientFunctionCode, error))
    if (action.operation === DC.Operation.REFRESH) return page.refresh(refreshOptions(ran))
    if (action.operation === DC.Operation.RETURN) return navigateBack()
  }

  const { executeAction } = useActionRun(
    () => undefined,
    (name, data) => {
      if (name === 'action_succeed') return ended(data as Ran)
      // the server may have done it all the same
      const { result } = data as { result: unknown }
      if (result instanceof Failure && !isRefusal(result)) page.refresh()
    },
  )

  /** A tool of the page. A new content stands where its kind belongs. */
  function run(action: ActionRecord) {
    const { idCode, classCodes, title, tenant, contentLinks } = event
    const position = Number(action.clientOptions?.contentPosition)
    const params = {
      sender,
      object: {
        ...{ idCode, classCodes, title, tenant: tenant && { idCode: tenant.idCode } },
        // the app's own actions look at what is there, and the server knows it
        ...(Number(action.functionType) === DC.FunctionType.Client && { contentLinks }),
      },
      vars: position ? { index: newIndex(contentLinks ?? [], position, positionOf) } : {},
    }
    return action.onExecute ? action.onExecute(params) : executeAction(action, params)
  }

  return { run, ended }
}
