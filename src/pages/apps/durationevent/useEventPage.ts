import { reactive, ref } from 'vue'
import { navigateBack, onBackPress, onLoad, usePage } from '@/kit/pages'
import type { ActionRecord } from '@/model/actions'
import { getEventSelf } from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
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

  async function load() {
    const mine = ++loads
    failure.value = ''
    try {
      const { idCode, classCodes } = event
      const { result } = await uiService.executeBffAction(getEventSelf, { object: { idCode, classCodes } })
      if (mine === loads) Object.assign(event, result, { _loadState: DEventUtils.LOADSTATE_EVENT_LOADED })
    } catch (error) {
      if (mine === loads) failure.value = (error as Error).message || '加载数据出错，请稍后重新刷新'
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
