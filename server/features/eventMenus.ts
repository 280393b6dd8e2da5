import type { ActionRecord } from '../../src/model/actions'
import { bff } from '../../src/model/codes'
import { FunctionType, GroupSovf, GroupSovv, Operation } from '../../src/model/constants'
import { EventClass } from '../../src/model/eventClasses'
import { finishEvent, unfinishEvent } from '../../src/model/eventCodes'
import { answer, refuse, type Call } from '../answers'
import { menu, view } from '../menus'
import { eventFor, eventRow, Role, roleIn } from './eventsAccess'
import type { EventRow } from './eventsTables'
import { touch } from './eventsWrite'

const FrmEventDetail = 'durationevent/pages/FrmEventDetail'

view(
  { group: GroupSovv.detailPage, classCode: EventClass.Event },
  { viewPath: FrmEventDetail, title: '内容' },
  {
    viewPath: FrmEventDetail,
    title: '动态',
    output: { reddotActionPath: 'apps/durationevent/countNews' },
    clientOptions: { showsNews: true },
  },
)

const publish = bff<void>('kelbo.base.settings.bff.event.public')
const unpublish = bff<void>('kelbo.base.settings.bff.event.unpublic')

function setPublic(call: Call, isPublic: boolean) {
  const { row, role } = eventFor(call, call.object)
  if (role < Role.owner) refuse('只有项目创建者可以公开项目', 'event.forbidden')
  call.db.run('UPDATE events SET public = ? WHERE idCode = ?', isPublic, row.idCode)
  touch(call.server, row, call.user.idCode)
}
answer(publish, call => setPublic(call, true))
answer(unpublish, call => setPublic(call, false))

const change = (functionCode: string, name: string, icon: string, order: number, menuGroup?: string): ActionRecord => ({
  functionCode,
  functionType: FunctionType.Bff,
  name,
  icon,
  order,
  operation: Operation.REFRESH,
  clientOptions: { menuGroup },
})

const finishing = ({ finished }: EventRow) =>
  finished ? change(unfinishEvent, '重新打开', 'e762', 10) : change(finishEvent, '完成', 'e7f8', 10)

const MORE = '更多'
const publishing = (row: EventRow) =>
  row.public ? change(unpublish, '取消公开', 'e6b4', 20, MORE) : change(publish, '公开整个项目', 'ea06', 20, MORE)

const copying: ActionRecord = {
  functionCode: 'apps/common/copy',
  functionType: FunctionType.Client,
  name: '复制内容',
  icon: 'e6b0',
  order: 30,
  clientOptions: { menuGroup: MORE, noChange: true },
}

const applyingTemplate: ActionRecord = {
  functionCode: 'apps/durationevent/applyTemplate',
  functionType: FunctionType.Client,
  name: '应用模版',
  icon: 'e6c2',
  order: 15,
  operation: Operation.REFRESH,
}

const browsingDates: ActionRecord = {
  functionCode: 'apps/calendar/browseScheduleList',
  functionType: FunctionType.Client,
  name: '近期日程',
  icon: 'ea01',
  order: 28,
  clientOptions: { menuGroup: MORE, noChange: true },
}

const choosingCover: ActionRecord = {
  functionCode: 'apps/common/setIcon',
  functionType: FunctionType.Client,
  name: '设置封面',
  icon: 'e6d9',
  order: 25,
  operation: Operation.REFRESH,
  clientOptions: { menuGroup: MORE },
}

menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  const role = row ? roleIn(call, row) : Role.none
  if (!row || role === Role.none) return []
  return [
    ...(role >= Role.executor ? [finishing(row), applyingTemplate] : []),
    ...(role >= Role.member && row.purpose === EventClass.Project ? [publishing(row)] : []),
    ...(row.creator === call.user.idCode ? [choosingCover] : []),
    browsingDates,
    copying,
  ]
})
