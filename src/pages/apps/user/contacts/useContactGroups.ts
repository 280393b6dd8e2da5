/*
 * Builds the groups of people to choose from, one range after another, and keeps the ticks in the
 * rows themselves, so that what is chosen and what a search finds are both computed from the same
 * rows. load fills the groups and then unfolds one. A group with a refresh shows what is known
 * already and fetches the rest when it is unfolded. One person may stand in several groups, so
 * toggle looks at more than the row that was tapped.
 */
import { computed, ref } from 'vue'
import { dispatch } from '@/app/actions'
import { toast } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { isClass, type ObjectRecord } from '@/model/objects'
import type { TeamRecord } from '@/model/teams'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { mutations, userState } from '../state'
import { flat, joined, keepTicks, matches, rowsOf, type ContactGroup } from './contactGroups'
import { canShowTeam, groupRanges, type GroupCode } from './groupRanges'
import { buildSelectList } from './letterGroups'
import { memberUtils } from './memberUtils'
import { membersOf, projectMembers } from './projectMembers'
import type { MemberSelectVars, Person, SelectRow } from './protocol'

type Panel = Omit<ContactGroup, 'expanded' | 'isLoading'>

/** The people around the user in groups, with his ticks in their rows. */
export function useContactGroups(
  object: Partial<ObjectRecord> | null | undefined,
  vars: MemberSelectVars,
  limit: number,
) {
  const { groupOptions, options = {} } = vars
  const ranges = groupRanges(groupOptions)
  const event = isClass(object, EventClass.Event) ? (object as DEvent) : undefined
  const chosenBefore = memberUtils.buildCheckedMap(vars.persons)
  const groups = ref<ContactGroup[]>([])
  const isLoading = ref(true)
  const text = ref('')

  /** Who is chosen already is left out everywhere, or stands ticked in one group: the active or, without one, the first. */
  let active = groupOptions?.activeGroup
  // With excludeChecked each group gets the map, and buildMemberList drops the people it holds.
  // Otherwise, without an activeGroup, the first id to ask claims the ticks, so the order of
  // building matters: if recentContacts asks first, a team gets none.
  function marksIn(id: string) {
    if (options.excludeChecked) return chosenBefore
    active ||= id
    return active === id ? chosenBefore : undefined
  }

  const members = (id: string, people?: Person[]) => flat(memberUtils.buildMemberList(people, marksIn(id), options))
  /** People who are known otherwise than by a membership, so none of them has the member's class. */
  const others = { ...options, onlyMember: false }

  function ofTeam(team: TeamRecord): Panel {
    const { idCode, name } = team
    const update = async () => {
      const { members: loaded } = await dispatch('apps/user/updateTeamMembers', { object: team })
      return members(idCode, loaded)
    }
    // Members that are there already show at once. Without them marksIn isn't asked, so a team
    // that isn't loaded doesn't claim the ticks yet.
    const letters = team.members?.length ? members(idCode, team.members) : []
    return { id: idCode, code: 'team', title: `团队 - ${name}`, letters, refresh: update }
  }

  const partners = () => buildSelectList(userState.friendCache.list, marksIn('friends'), others)

  const build: Record<GroupCode, () => Panel[] | Promise<Panel[]>> = {
    recent() {
      mutations.loadRecentContacts()
      const people = userState.recentContacts
      const rows = people.length ? memberUtils.buildMemberList(people, marksIn('recentContacts'), others) : []
      return rows.length ? [{ id: 'recentContacts', code: 'recent', title: '最近联系人', letters: flat(rows) }] : []
    },
    async event() {
      if (!event) return []
      const letters = members(event.idCode, await membersOf(event))
      return [{ id: event.idCode, code: 'project', title: '当前事项成员', letters }]
    },
    async project() {
      // An event without a root is its own project. If event A has root P, idCode is P and
      // projectMembers is asked; without P it is A, isTop holds and membersOf serves.
      const { idCode } = event?.root?.idCode ? event.root : (event ?? {})
      const isTop = idCode === event?.idCode
      // At the top, the event group would list the same people under the same id.
      if (!event || !idCode || (isTop && ranges.includes('event'))) return []
      const people = isTop ? await membersOf(event) : await projectMembers(event)
      if (!people.length && ranges.includes('event')) return []
      return [{ id: idCode, code: 'project', title: '当前项目', letters: members(idCode, people) }]
    },
    async team() {
      if (!$utils.QNUserCache.areTeamsKnown) await dispatch('apps/user/initTeams')
      return userState.teamList.filter(team => canShowTeam(team, object, vars)).map(ofTeam)
    },
    async friend() {
      await $utils.pinyin.load()
      const update = async () => {
        await dispatch('apps/user/updateFriends')
        return partners()
      }
      // A friend list fetched before shows at once and is renewed on unfolding; without one the
      // fetch is waited for here, and no refresh is left to do.
      const isKnown = !!userState.friendCache._updateTime
      const letters = isKnown ? partners() : await update()
      if (!userState.friendCache.list.length) return []
      return [{ id: 'friends', code: 'friend', title: '通讯录', letters, refresh: isKnown ? update : undefined }]
    },
    invite: () => [],
  }

  async function open(group: ContactGroup) {
    group.expanded = true
    if (!group.refresh || group.isLoading) return
    group.isLoading = true
    try {
      group.letters = keepTicks(rowsOf(group), await group.refresh())
      // Cleared only after success, so a failed fetch is repeated at the next unfolding.
      group.refresh = undefined
    } catch (error) {
      showFailure(error)
      // a tap tries again
      group.expanded = !!group.letters.length
    }
    group.isLoading = false
  }

  /** The one that the opener wants, else the closest to the object that has somebody to offer. */
  function firstOpen() {
    // Nearest first: the object itself, its project, then the tenant, which is taken from the root
    // where the event has none.
    const around = [object?.idCode, event?.root?.idCode, event?.tenant?.idCode ?? event?.root?.tenant?.idCode]
    const offers = groups.value.filter(({ letters, refresh }) => letters.length || refresh)
    const near = around.flatMap(id => offers.find(group => group.id === id) ?? [])
    // The wanted group opens even if it is empty. With no groups at all this gives undefined, and
    // load opens nothing.
    return groups.value.find(({ id }) => id === groupOptions?.activeGroup) ?? near[0] ?? offers[0] ?? groups.value[0]
  }

  async function load() {
    for (const code of ranges) {
      try {
        const panels = await build[code]()
        groups.value.push(...panels.map(panel => ({ ...panel, expanded: false, isLoading: false })))
      } catch (error) {
        // the other groups are still of use
        showFailure(error)
      }
    }
    isLoading.value = false
    const group = firstOpen()
    if (group) await open(group)
  }

  const rows = computed(() => groups.value.flatMap(rowsOf))
  const chosen = computed(() => joined(rows.value.filter(({ checked }) => checked)))
  const found = computed(() => (text.value ? flat(joined(rows.value.filter(matches(text.value)))) : []))

  /** `list`: the rows among which the limit counts. */
  function toggle(row: SelectRow, list: SelectRow[]) {
    const isChosen = !row.checked
    // Only a new tick is held against the limit: with limit 3 and three ticked in the list, a
    // fourth is refused and nothing changes, while unticking still works.
    if (isChosen && vars.selectType !== 'radio' && list.filter(({ checked }) => checked).length >= limit)
      return toast(`当前可添加成员数量最多${limit}个`)
    // Unticking clears the person in all groups, since a tick left in another would still count as
    // chosen. Radio clears every row, so a tap on the ticked one leaves nobody chosen.
    for (const other of rows.value) {
      const isSame = other.user.idCode === row.user.idCode
      if (vars.selectType === 'radio' || (isSame && !isChosen)) other.checked = false
    }
    // Comes after the loop, which may have cleared this very row.
    row.checked = isChosen
  }

  return {
    groups,
    isLoading,
    text,
    found,
    chosen,
    canInvite: ranges.includes('invite') && limit > 0,
    load,
    toggle,
    tap: (group: ContactGroup) => (group.expanded ? (group.expanded = false) : open(group)),
  }
}
