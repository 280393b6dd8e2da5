import { homePage } from '@/services/config'
import { underMark } from '@/components/page/underMark'
import { switchTab } from '@/kit/pages'
import type { PageHandle } from '@/kit/pages/types'
import { toast } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { askDialog } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { setSchedule } from './actions'

type Opening = CallParams<{ day?: unknown }> & { parent?: PageHandle }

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

/** Puts an event into the user's own calendar, at a time that he chooses. Rejects when he leaves. */
export async function planEvent({
  object,
  sender,
}: CallParams & { object: DEvent; sender?: PageHandle }): Promise<void> {
  const { idCode, classCodes, title = '' } = object
  const view = { viewPath: 'calendar/pages/DlgNewSchedule' }
  for (let schedule: object = { title, relatedTo: { idCode, classCodes } }; ;) {
    const chosen = await askDialog<Parameters<typeof setSchedule>[0]>(
      { sender, object: schedule, view },
      { size: 'middle', title: '添加日程' },
    )
    if (await underMark(() => setSchedule(chosen), '正在保存...')) return toast('已加入我的日程')
    // what was chosen is offered again
    schedule = { ...schedule, ...chosen.vars }
  }
}
