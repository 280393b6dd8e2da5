import { isPage, usePage } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { $utils } from '@/services'
import { mutations } from '../state'
import { memberUtils } from './memberUtils'
import type { MemberSelectResult, MemberSelectVars, SelectRow } from './protocol'
import { useContactGroups } from './useContactGroups'

const { DC, uiService } = $utils
const INVITING = 'user/pages/friend/FrmAddFriend'

/** How many more may be chosen. No limit isn't the same as nobody left. */
export function limitOf({ limitCount, options, persons = [] }: MemberSelectVars) {
  if (!limitCount || limitCount < 0) return Infinity
  return options?.excludeChecked ? Math.max(0, limitCount - persons.length) : limitCount
}

const remember = ({ idCode, classCodes, user }: SelectRow) => {
  if (user.idCode !== DC.getSubject().idCode) mutations.addRecentContact({ object: { idCode, classCodes, user } })
}

/** What the dialog was opened for, and its answer. */
export function useContactChoice() {
  const page = usePage()
  const { object, vars = {} } = uiService.getPageInfo(page.options) ?? {}
  const given = vars as MemberSelectVars
  const limit = limitOf(given)
  const contacts = useContactGroups(object, given, limit)
  void contacts.load()

  function answer(result: MemberSelectResult) {
    page.notice('confirm', result)
    return page.close()
  }

  function confirm() {
    const persons = contacts.chosen.value
    if (persons.length > limit) return toast(`添加成员数量超出限制，当前最多添加${limit}个`)
    // the first one stands first among the latest
    for (const row of [...persons].reverse()) remember(row)
    return answer({ persons: memberUtils.withRoles(persons) })
  }

  const invite = () =>
    uiService.showDialog(
      page,
      {},
      {
        object,
        vars: { limitCount: Number.isFinite(limit) ? limit : 0 },
        view: { viewPath: INVITING, title: '邀请新联系人' },
        events: { confirm: answer },
      },
    )

  return {
    page,
    contacts,
    selectType: given.selectType,
    confirm,
    // for the page of invitations, 0 is no limit
    invite: contacts.canInvite && limit > 0 && isPage(`/pages/apps/${INVITING}`) ? invite : undefined,
  }
}
