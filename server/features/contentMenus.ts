import type { ActionRecord } from '../../src/model/actions'
import { FunctionType, GroupSovf, Operation } from '../../src/model/constants'
import { ContentClass } from '../../src/model/eventClasses'
import { menu } from '../menus'
import { Role } from './eventsAccess'
import { linkFor } from './eventsLinks'

const entry = (
  name: string,
  text: string,
  icon: string,
  order: number,
  more?: Partial<ActionRecord>,
): ActionRecord => ({
  functionCode: `apps/durationevent/${name}`,
  functionType: FunctionType.Client,
  name: text,
  icon,
  order,
  ...more,
})
const visibility = entry('showSetAuth', '设置可见范围', 'e66f', 20)
const locking = entry('lockLink', '锁定', 'e6c1', 30)
const removing = entry('delContentLinkWithConfirm', '删除', 'e66d', 90, { operation: Operation.REFRESH })

for (const group of [GroupSovf.menu, GroupSovf.menu_tpl]) {
  menu({ group, tag: ContentClass.Link }, call => {
    const { link, role } = linkFor(call, call.object)
    if (role < Role.member || link.locked) return []
    const isMine = link.creator === call.user.idCode
    return [...(isMine ? [visibility] : []), locking, ...(isMine || role >= Role.executor ? [removing] : [])]
  })
}
