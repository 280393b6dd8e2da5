import { isPage } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { $utils } from '@/services'
import { ask, useDialog } from '@/services/dialogs'
import { routeOf } from '@/services/pageInfo'
import { mutations } from '../state'
import { choosePartners, invitePeople } from './dialogs'
import { memberUtils } from './memberUtils'
import type { MemberSelectVars, SelectRow } from './protocol'
import { useContactGroups } from './useContactGroups'

const { DC } = $utils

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
  const { page, given, answer } = useDialog(choosePartners)
  const { object, vars = {} } = given
  const limit = limitOf(vars)
  const contacts = useContactGroups(object, vars, limit)
  void contacts.load()

  function confirm() {
    const persons = contacts.chosen.value
    if (persons.length > limit) return toast(`添加成员数量超出限制，当前最多添加${limit}个`)
    // the first one stands first among the latest
    for (const row of [...persons].reverse()) remember(row)
    return answer({ persons: memberUtils.withRoles(persons) })
  }

  async function invite() {
    const vars = { limitCount: Number.isFinite(limit) ? limit : 0 }
    const invited = await ask(invitePeople, { object, vars })
    if (invited) await answer({ ...invited, ticked: memberUtils.withRoles(contacts.chosen.value) })
  }

  return {
    page,
    contacts,
    selectType: vars.selectType,
    confirm,
    // for the page of invitations, 0 is no limit
    invite: contacts.canInvite && limit > 0 && isPage(routeOf(invitePeople.viewPath)) ? invite : undefined,
  }
}
