import { loadIcons } from '@/components/icons/loaded'
import { whenIdle } from '@/kit/idle'
import { isPrecious } from '@/kit/line'
import { readViewAhead } from '@/kit/pages'

const view = (address: string) => () => readViewAhead(`/pages/apps/${address}`)

/** What people open all day, the event first. Its cards come in one file, and those at hand are drawn with the page. */
const daily: (() => Promise<unknown>)[] = [
  view('durationevent/pages/FrmEventDetail'),
  loadIcons,
  view('durationevent/cards/CtlPopRichContent'),
  view('durationevent/cards/CtlSubEventListContent'),
  view('durationevent/cards/CtlSubEventContent'),
  view('checkList/cards/CrdCheckListContent'),
  view('calendar/cards/CrdScheduleContent'),
  view('message/pages/FrmMessageRoom'),
  view('user/pages/friend/FrmFriends'),
  () => import('@/apps/user/partners/partnerLetters').then(({ readPartnersAhead }) => readPartnersAhead()),
]

/** Gets one after the other before it is tapped, so that the user's own requests find a free line in between. */
export function loadDailyPages([load, ...others] = daily) {
  whenIdle(async () => {
    if (!load || isPrecious()) return
    await load().catch(() => {})
    loadDailyPages(others)
  })
}
