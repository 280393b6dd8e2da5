import { GroupSovf } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import { newEventRules, type NewEventKind } from '@/model/newEvents'
import { answer } from '../../answers'
import { clientAction, menu, MenuGroup } from '../../menus'
import { eventRow, Role, roleIn } from './access'
import { isAgreed } from './locks'

const kinds: NewEventKind[] = [
  { actionCode: 'action.task.new', title: '任务', content: '由一个人完成的一步，写在此事项的任务列表里' },
  { actionCode: 'action.notice.new', title: '通知', content: '写给伙伴或工作群，并带上此事项' },
  { actionCode: 'action.goal.new', title: '目标', content: '值得有自己成员和计划的事，另建一个项目' },
]
answer(newEventRules, () => kinds.map(output => ({ output })))

const choosing = clientAction('apps/common/gotoPage', '新建事项', 'e668', 16, {
  clientOptions: { menuGroup: MenuGroup.templates, noChange: true },
  defaultParameters: { view: { viewPath: 'durationevent/pages/FrmSelectTemplate' } },
})
menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  return row && roleIn(call, row) >= Role.executor && !isAgreed(call.server, row) ? [choosing] : []
})
