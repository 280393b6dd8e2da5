/*
 * Collects the people chosen on the invitation page and sends them one invitation. Whether the
 * page was opened for an object with an idCode decides the path: into that event or team, or else
 * a request to become partners. The marks are worked out from the chosen people, so they follow
 * each add and remove. invite checks the limit, sends, and only then answers the dialog with the
 * people.
 */
import { computed, ref } from 'vue'
import { underMark } from '@/components/page/underMark'
import { toast } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import { inviteToEvent } from '@/model/members'
import { isClass } from '@/model/objects'
import { getRequestedPhones, invitePhones } from '@/model/partners'
import { inviteMembers, TeamClass } from '@/model/teams'
import { $utils } from '@/services'
import { useDialog } from '@/services/dialogs'
import { invitePeople } from '../contacts/dialogs'
import { showCodeOf } from '../partners/showOwnCode'
import { userState } from '../state'
import { memberMark, partnerMark, type InvitedInto } from './marks'
import type { PhonePerson } from './phonePeople'

const { DC, qnLogs, uiService } = $utils

/** Chosen people, and their invitation: to be partners, or into the event or team that the page was opened for. */
export function useInviting() {
  const { page, given, answer } = useDialog(invitePeople)
  const { object, vars } = given
  const source = object?.idCode ? (object as InvitedInto) : undefined
  // Zero stands for no limit, and requests to become partners have none.
  const limitCount = (source && vars?.limitCount) || 0

  const chosen = ref<PhonePerson[]>([])
  // Stays empty until the answer arrives, and also if the call fails, so nobody is marked as
  // requested before that. For an event or a team it isn't loaded, as memberMark doesn't read it.
  const requested = ref(new Set<string>())
  if (!source)
    uiService.executeBffAction(getRequestedPhones).then(
      ({ result }) => (requested.value = new Set(result?.requestList.map(({ phone }) => phone))),
      error => qnLogs.log('初始化出错', error),
    )

  const known = computed(() => ({
    ownPhone: DC.getSubject().mobilePhone,
    partners: new Set(userState.friendCache.list.map(({ user }) => user.phone ?? '')),
    requested: requested.value,
    chosen: chosen.value,
  }))

  function send() {
    const { idCode, classCodes } = source ?? {}
    const about = { object: { idCode, classCodes } }
    const personList = chosen.value
    if (isClass(source, EventClass.Event))
      return uiService.executeBffAction(inviteToEvent, { ...about, vars: { personList } })
    if (isClass(source, TeamClass.Team))
      return uiService.executeBffAction(inviteMembers, { ...about, tenant: { idCode }, vars: { personList } })
    // Only phone and name go out. The idCode, registered name and avatar that a person may carry
    // are left behind.
    const known = personList.map(({ phone, name }) => ({ phone, name }))
    return uiService.executeBffAction(invitePhones, {
      vars: { phoneList: known.map(({ phone }) => phone), personList: known },
    })
  }

  async function invite() {
    if (limitCount && chosen.value.length > limitCount) return toast(`当前可邀请成员数量最多${limitCount}个`)
    // A falsy result ends here: the dialog gets no answer and the chosen people remain.
    if (!(await underMark(send, '正在建立邀请...'))) return
    // The spread comes after the empty idCode, so a known one replaces it and somebody without an
    // account keeps the empty one.
    const persons = chosen.value.map(user => ({
      user: { idCode: '', ...user },
      img: user.regAvatar ?? '',
      title: user.name,
      checked: true,
    }))
    await answer({ isInvitation: true, persons })
  }

  return {
    page,
    isForMembers: !!source,
    chosen,
    add: (person: PhonePerson) => void chosen.value.push(person),
    remove: (index: number) => void chosen.value.splice(index, 1),
    /** why somebody of the phone book can't be chosen */
    markOf: (person: PhonePerson) => partnerMark(person, known.value),
    // Somebody found by number is held against the members and invitations of the source, if there
    // is one; markOf looks at partners and requests in either case.
    markOfFound: (person: PhonePerson) =>
      source ? memberMark(person, known.value, source) : partnerMark(person, known.value),
    invite,
    /** for whoever can't be found */
    showCode: () => showCodeOf(source, page),
  }
}
