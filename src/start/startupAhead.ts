import { whenIdle } from '@/kit/idle'
import { isPrecious } from '@/kit/line'
import { loadView } from '@/kit/pages'

const view = (address: string) => () => loadView(`/pages/apps/${address}`)

/** What people open all day, the event first. Its cards come in one file, so one of them is enough. */
const daily: (() => Promise<unknown> | undefined)[] = [
  view('durationevent/pages/FrmEventDetail'),
  view('durationevent/cards/CtlSubEventContent'),
  view('message/pages/FrmMessageRoom'),
  view('user/pages/friend/FrmFriends'),
  () => import('@/apps/user/partners/partnerLetters').then(({ readPartnersAhead }) => readPartnersAhead()),
]

/** Gets one after the other before it is tapped, so that the user's own requests find a free line in between. */
export function loadDailyPages([load, ...others] = daily) {
  whenIdle(async () => {
    if (!load || isPrecious()) return
    await load()?.catch(() => {})
    loadDailyPages(others)
  })
}
