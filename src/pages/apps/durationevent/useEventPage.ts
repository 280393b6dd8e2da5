import { reactive, ref } from 'vue'
import { dispatch } from '@/app/actions'
import { navigateBack, onBackPress, onLoad, usePage } from '@/kit/pages'
import type { ActionRecord } from '@/model/actions'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { QNCacheUtils } from '@/services/eventCache'
import { isRefusal } from '@/services/failure'
import type { PageInfo } from '@/services/pageInfo'
import { DEventUtils } from './utils'

const { DC, uiService } = $utils

/** What a menu's action reports when it has run. */
interface Ran {
  action: ActionRecord
  status: string
}

/** The event that a page shows: one record for the page and its frame, into which each load is merged. */
export function useEventPage() {
  const page = usePage()
  const event = reactive({ _loadState: DEventUtils.LOADSTATE_EVENT_LOADING }) as DEvent
  const pageInfo = reactive({ vars: {}, events: {} }) as PageInfo
  const failure = ref('')
  let changeMode: number = DEventUtils.CHANGEMODE_NONE
  let loads = 0

  /** A stored copy stands on the screen while the server is asked, and stays there when it can't be reached. */
  async function load() {
    const mine = ++loads
    failure.value = ''
    const events = { onEventCacheLoaded: () => (event._loadState = DEventUtils.LOADSTATE_EVENT_CHECKING) }
    try {
      await QNCacheUtils.loadEventAll(event, { events, disableCache: DEventUtils.disableCache(event) })
      if (mine !== loads) return
      event._loadState = DEventUtils.LOADSTATE_EVENT_LOADED
      if (!DEventUtils.disableCache(event)) await dispatch('apps/durationevent/addRecentDEvent', { object: event })
    } catch (error) {
      const hasNothing = event._loadState === DEventUtils.LOADSTATE_EVENT_LOADING
      if (mine !== loads) return
      // a stored copy stays, with all that its page offers
      if (!hasNothing) event._loadState = DEventUtils.LOADSTATE_EVENT_LOADED
      if (hasNothing || isRefusal(error)) failure.value = (error as Error).message || '加载数据出错，请稍后重新刷新'
    }
  }

  onLoad(options => {
    const info = uiService.getPageInfo(options)
    if (!info?.object) return
    Object.assign(event, info.object)
    Object.assign(pageInfo, info, { object: event, sender: page })
    return load()
  })

  function afterAction({ action, status }: Ran) {
    if (status !== DC.ResultStatus.OK) return
    if (!action.clientOptions?.noChange) changeMode = DEventUtils.CHANGEMODE_MODIFY
    if (action.operation === DC.Operation.REFRESH) return load()
    if (action.operation === DC.Operation.RETURN) return navigateBack()
  }

  function onNotice(name: string, data?: unknown) {
    if (name === 'contentChanged') changeMode = DEventUtils.CHANGEMODE_MODIFY
    if (name === 'refresh') return load()
    if (name === 'action_succeed') return afterAction(data as Ran)
  }

  onBackPress(() => {
    if (changeMode) page.notice('objectChanged', { object: event, changeMode })
    else page.notice('back', { object: event })
    return false
  })

  return { event, pageInfo, failure, load, onNotice }
}
