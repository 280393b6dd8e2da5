import { computed, ref, type Component } from 'vue'
import { IconAddressBook, IconDeviceMobile, IconFolder, IconQrcode, IconUser, IconUsersGroup } from '@tabler/icons-vue'
import { onShow } from '@/kit/pages'
import { hideLoading, showLoading } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { isClass, type ObjectRecord } from '@/model/objects'
import { TeamClass, type TeamRecord } from '@/model/teams'
import { DEventUtils } from '@/event/utils'
import { $utils } from '@/services'
import { ask, useDialog } from '@/services/dialogs'
import { showCodeOf } from '../partners/showOwnCode'
import { userState } from '../state'
import { initTeams } from '../teams/actions'
import { membersOf } from './projectMembers'
import { chooseEventMembers, choosePartners, chooseTeamMembers, invitePeople } from './dialogs'

const { qnLogs } = $utils

interface Entry {
  id: string
  title: string
  icon: Component
  open: () => unknown
}

/** The sources that a page offers for an event or a team. The first one that answers, answers for the page. */
export function useContactTree() {
  const { page, given, answer } = useDialog(choosePartners)
  const { vars = {} } = given
  const { showEventMember = false, showInvite = true } = vars.options ?? {}
  const object = given.object as ObjectRecord | undefined
  const event = isClass(object, EventClass.Event) ? (object as DEvent) : undefined
  const team = isClass(object, TeamClass.Team) ? (object as TeamRecord) : undefined

  /** Known once it is sure that the user belongs to it. */
  const project = ref<ObjectRecord>()
  async function findProject({ root }: DEvent) {
    if (!root?.idCode) return
    const members = await membersOf(root as { idCode: string })
    if (DEventUtils.isMemberOf({ members })) project.value = root as ObjectRecord
  }
  if (event) findProject(event).catch(error => qnLogs.log('findProject', error))

  onShow(async () => {
    if (userState.teamList.length) return
    showLoading()
    await initTeams().catch(error => qnLogs.log('initTeams', error))
    hideLoading()
  })

  const choose = (dialog: typeof choosePartners, from?: ObjectRecord) => async () => {
    const chosen = await ask(dialog, { object: from, vars })
    if (chosen) await answer(chosen)
  }
  const ofEvent = (from: ObjectRecord) => choose(chooseEventMembers, from)

  const sections = computed(() => {
    const around: Entry[] = []
    if (event && showEventMember)
      around.push({ id: 'event', title: '当前事项成员', icon: IconUser, open: ofEvent(event) })
    if (project.value)
      around.push({ id: 'project', title: '当前项目成员', icon: IconFolder, open: ofEvent(project.value) })
    if (event || team)
      around.push({ id: 'code', title: '邀请码', icon: IconQrcode, open: () => showCodeOf(object, page) })

    const teams = (team ? [] : userState.teamList).map((from): Entry => ({
      id: from.idCode,
      title: from.name,
      icon: IconUsersGroup,
      open: choose(chooseTeamMembers, from),
    }))

    const others: Entry[] = [
      {
        id: 'partners',
        title: '通讯录',
        icon: IconAddressBook,
        open: choose(choosePartners),
      },
    ]
    if (showInvite) {
      others.push({ id: 'phone', title: '手机号邀请', icon: IconDeviceMobile, open: choose(invitePeople, object) })
    }
    return [around, teams, others].filter(({ length }) => length)
  })

  return { page, sections }
}
