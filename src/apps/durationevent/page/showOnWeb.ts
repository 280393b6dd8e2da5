import { dispatch } from '@/apps/actions'
import { webPageOf } from '@/apps/common/web/webVersion'
import { navigateBack, type PageHandle } from '@/kit/pages'
import { EventClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { DEventUtils } from '@/event/utils'
import { delDEventWithConfirm } from './removingActions'

const { DC, uiService } = $utils

async function mayRemove({ idCode, classCodes }: DEvent) {
  const menu = { group: DC.GroupSovf.menu, tag: EventClass.Event }
  const { result } = await uiService.queryAction(menu, { object: { idCode, classCodes } })
  return !!result?.some(({ functionCode }) => functionCode === 'apps/durationevent/delDEventWithConfirm')
}

/** An event that its template leaves to the web version has no menu here. Who may delete it does so from the bar. */
export async function showOnWeb(event: DEvent, page: PageHandle) {
  async function remove() {
    await delDEventWithConfirm({ object: event })
    page.notice('objectChanged', { object: event, changeMode: DEventUtils.CHANGEMODE_DELETE })
  }
  try {
    const [link, isMine] = [`${await webPageOf(event, 'guestName')}&autoHeight=true`, await mayRemove(event)]
    await navigateBack()
    const vars = { title: event.title, link }
    await dispatch('apps/common/openLink', { isLandscape: false, vars, events: isMine ? { remove } : {} })
  } catch (error) {
    showFailure(error)
  }
}
