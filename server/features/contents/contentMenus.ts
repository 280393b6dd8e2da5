import { GroupSovf, Operation } from '@/model/constants'
import { ContentClass } from '@/model/eventClasses'
import { eventAction, menu } from '../../menus'
import { Role } from '../events/access'
import { linkFor, mayLock, mayTake } from '../events/links'

const visibility = eventAction('showSetAuth', '设置可见范围', 'e66f', 20)
const locking = eventAction('lockLink', '锁定', 'e6c1', 30)
const unlocking = eventAction('unlockLink', '解锁', 'e6c1', 30, { operation: Operation.REFRESH })
const removing = eventAction('delContentLinkWithConfirm', '删除', 'e66d', 90, { operation: Operation.REFRESH })

for (const group of [GroupSovf.menu, GroupSovf.menu_tpl]) {
  menu({ group, tag: ContentClass.Link }, call => {
    const { link, role } = linkFor(call, call.object)
    if (role < Role.member) return []
    const locks = mayLock(call, link, role) ? [link.locked ? unlocking : locking] : []
    if (link.locked) return locks
    const isMine = link.creator === call.user.idCode
    // the event's own time stands in everybody's calendar; comments below one that is hidden were written for few
    const hides = isMine && (link.kind !== ContentClass.Schedule || link.isPrivate)
    return [...(hides ? [visibility] : []), ...locks, ...(mayTake(call, { link, role }) ? [removing] : [])]
  })
}
