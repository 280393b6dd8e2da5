/*
 * Opens the calendar's dialogs and the home tab for callers that wait on a promise. The browse
 * functions differ only in page and title. A close handler among the caller's events is replaced
 * by the one that resolves the promise.
 */
import { homePage } from '@/app/config'
import { switchTab } from '@/kit/pages'
import type { PageHandle } from '@/kit/pages/types'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'

type Opening = CallParams<{ day?: unknown }> & { parent?: PageHandle }

/**
 * Answers null once the tab has been switched.
 */
export async function home(): Promise<null> {
  await switchTab(homePage)
  return null
}

/** Resolves when the dialog closes. */
const browse = (viewPath: string, title: string, { parent, events, vars, object }: Opening = {}) =>
  new Promise<unknown>(closed =>
    $utils.uiService.showDialog(
      parent,
      { size: 'middle', title },
      { object: object as never, vars, view: { viewPath }, events: { ...events, close: closed } },
    ),
  )

export const browseSchedules = (params: Opening): Promise<unknown> =>
  browse('calendar/pages/DlgDayCalendar', '查看日程', params)
export const browseScheduleList = (params: Opening): Promise<unknown> =>
  browse('calendar/pages/DlgCalendarList', '查看近期日程', params)
