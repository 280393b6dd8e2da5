import type { UserRecord } from '@/model/objects'
import { $utils } from '@/services'

/** Who made or changed something, and when: "李晓明 修改于 昨天 14:05". */
export function doneBy(user: UserRecord | null | undefined, what: '创建' | '修改', time?: string) {
  const { DC, QNUserCache, standShowTime } = $utils
  const me = DC.getSubject()
  const name = user?.idCode === me.idCode ? me.name : QNUserCache.getUserName(user) || user?.name
  return `${name ?? ''} ${what}于 ${standShowTime(time, true, true)}`
}
