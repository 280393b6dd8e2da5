import { computed, reactive, ref } from 'vue'
import { dispatch } from '@/apps/actions'
import { whenChanged } from '@/components/page/whenChanged'
import type { MemberRecord, TeamRecord } from '@/model/teams'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { memberUtils } from '../contacts/memberUtils'
import { leads } from './memberRules'

const { DC, isSameQNObject, qnLogs, QNUserCache } = $utils

/** A workspace with its members. It is the user cache's own record, so whatever changes there shows here. */
export function useTeam(opened: TeamRecord) {
  const unlisted = reactive(opened) as TeamRecord
  const team = computed(() => QNUserCache.teams.find(known => isSameQNObject(known, opened)) ?? unlisted)

  /** Who was just invited stands here until the server's own rows arrive. */
  const asked = ref<MemberRecord[]>([])
  const rows = computed(() => {
    const { members = [] } = team.value
    const waiting = asked.value.filter(({ user }) => !members.some(known => isSameQNObject(known.user, user)))
    return memberUtils.sortMembers([...members, ...waiting])
  })
  const isLeader = computed(() => leads(team.value, DC.getSubject()))

  const isLoading = ref(false)
  async function load(how: 'loadTeamMembers' | 'updateTeamMembers' = 'loadTeamMembers') {
    isLoading.value = true
    try {
      await dispatch(`apps/user/${how}`, { object: team.value })
    } catch (error) {
      showFailure(error)
    }
    isLoading.value = false
  }
  /** Members that are known show at once, and only what changed since is asked for. */
  const open = () => load(team.value.members?.length ? 'updateTeamMembers' : 'loadTeamMembers')

  /** Its name and its people. */
  whenChanged(opened.idCode, async () => {
    await dispatch('apps/user/initTeams').catch(error => qnLogs.log('initTeams', error))
    await load('updateTeamMembers')
  })

  return { team, rows, asked, isLeader, isLoading, open, reload: () => load() }
}
