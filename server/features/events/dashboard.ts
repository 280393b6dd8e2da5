import { getBanner, getDashboard, type Dashboard } from '@/model/home'
import { answer } from '../../answers'
import { breaks } from '../../turns'
import { OVERDUE, runningProjects, todoCounts } from './todo'
import { waitingApprovals } from '../contents/approvalLists'
import { marksBetween } from '../schedules/records'
import { stretchFrom } from '../schedules/stretches'

answer(getDashboard, async call => {
  const today = stretchFrom(call.vars.startTime, call.vars.endTime)
  // each looks through all that a busy person has to do
  const pause = breaks()
  const todos = todoCounts(call)
  await pause()
  const schedules = marksBetween(call, today).length
  const projects = runningProjects(call)
  await pause()
  const approvals = waitingApprovals(call).length
  const tiles = [
    [schedules, '今日日程', 'calendar/pages/DlgDayCalendar', 'blue'],
    [todos.open, '待办', 'durationevent/pages/FrmDEventAuxList', 'orange'],
    [approvals, '我的审批', 'audit/dialogs/DlgApprovingList', 'purple'],
    [projects, '进行中', 'durationevent/pages/FrmProjectList', 'green'],
    [todos.late, OVERDUE, 'durationevent/pages/FrmDEventAuxList', 'red'],
  ] as const
  return {
    items: tiles.map(([count, caption]): Dashboard['items'][number] => [count, '', caption]),
    // what is late is one group of the to-dos
    views: tiles.map(([, caption, path]) =>
      caption === OVERDUE ? { path, vars: { group: OVERDUE, title: OVERDUE } } : { path },
    ),
    imgs: tiles.map(([, , , colour]) => ({ path: `/static/imgs/dashboard/${colour}.svg` })),
    schedule_count: schedules,
  }
})

const banners = [
  ['template', '从模版开始，几分钟建好一个项目'],
  ['follow', '关注重要事项，进展一目了然'],
  ['calendar', '约时间前先看日程，冲突自动提醒'],
]
answer(getBanner, () => ({
  swiperItems: banners.map(([picture, title = '']) => ({ image: `/static/imgs/banner/${picture}.svg`, title })),
}))
