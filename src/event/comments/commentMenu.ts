import { MenuOrder } from '@/model/constants'
import type { ActionRecord } from '@/model/actions'

interface CommentActions {
  change(): unknown
  setVisibility(): unknown
  reply(): unknown
  remove(): unknown
}

/** An author changes what he said and doesn't answer himself; the owner of the event may take away what others said. */
export function commentMenu(
  { isAuthor, isOwner }: { isAuthor: boolean; isOwner: boolean },
  { change, setVisibility, reply, remove }: CommentActions,
): ActionRecord[] {
  const entry = (functionCode: string, name: string, offset: number, onExecute: () => unknown): ActionRecord => ({
    functionCode,
    functionType: 0,
    name,
    order: MenuOrder.customStart + offset,
    onExecute,
  })
  const removing = entry('del', '删除', 799, remove)
  if (isAuthor)
    return [entry('modify', '修改', 10, change), entry('setPrivate', '设置可见范围', 20, setVisibility), removing]
  return [entry('reply', '回复', 30, reply), ...(isOwner ? [removing] : [])]
}
