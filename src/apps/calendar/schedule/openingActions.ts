import { homePage } from '@/services/config'
import { underMark } from '@/components/page/underMark'
import { switchTab } from '@/kit/pages'
import type { PageHandle } from '@/kit/pages/types'
import { modal, toast } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import { defaultSpace } from '@/event/defaultSpace'
import { answerOf, ask } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { daySchedules, nextSchedules } from '../days/dialogs'
import { setSchedule } from './actions'
import { planSchedule, type Planning } from './dialogs'

type Opening = CallParams<{ day?: string | null }> & { parent?: PageHandle }

export async function home(): Promise<null> {
  await switchTab(homePage)
  return null
}

export const browseSchedules = ({ vars }: Opening = {}): Promise<unknown> => ask(daySchedules, { vars })
export const browseScheduleList = ({ vars }: Opening = {}): Promise<unknown> => ask(nextSchedules, { vars })

/**
 * Puts an event into the user's own calendar, at a time that he chooses, or a date that is about nothing else. Rejects
 * when he leaves.
 */
export async function planEvent({ object }: CallParams & { object?: DEvent | null } = {}): Promise<void> {
  const { idCode, classCodes, title = '' } = object ?? {}
  const _tenant = idCode ? undefined : await defaultSpace()
  for (let schedule: Planning['object'] = { title, relatedTo: idCode ? { idCode, classCodes } : undefined }; ;) {
    const chosen = await answerOf(planSchedule, { object: schedule })
    const vars = { ...chosen.vars, _tenant }
    let said: string | undefined
    const save = async () => void (said = (await setSchedule({ ...chosen, vars })).result?.showMessage)
    if (await underMark(save, '正在保存...'))
      return said ? void (await modal({ title: '提示', content: said, showCancel: false })) : toast('已加入我的日程')
    // what was chosen is offered again
    schedule = { ...schedule, ...chosen.vars }
  }
}
