import { reactive, ref, shallowReactive, shallowRef, toRaw } from 'vue'
import { getBeingId, isClass, type ObjectRef, type UserRecord } from '@/model/objects'
import { FORMER_PARTNER, TeamClass, type FriendRecord, type MemberRecord, type TeamRecord } from '@/model/teams'
import { clearOnSignOut } from './signOut'

const UNREGISTERED = '未注册'
const DEFAULT_AVATAR = /\/static\/imgs\/default_avatar\.(png|svg)$/

interface TeamMembers {
  team: TeamRecord
  members: MemberRecord[]
}

/** A record is replaced when it changes, so that lists of thousands look at each only once. */
const users = shallowReactive(new Map<string, UserRecord>())
const empty = () => ({
  teams: [] as TeamRecord[],
  areTeamsKnown: false,
})
const state = reactive(empty())
/** Replaced as a whole, since there may be thousands of them. */
const friends = shallowRef<FriendRecord[]>([])
const friendUpdateTime = ref(0)

const remember = (user?: UserRecord | null) => {
  if (!user?.idCode) return
  const id = getBeingId(user)
  const known = toRaw(users).get(id)
  if (!known) return void users.set(id, { ...user })
  const news = Object.entries(user).filter(([field, value]) => {
    const before = known[field as keyof UserRecord]
    return value !== undefined && value !== before && JSON.stringify(value) !== JSON.stringify(before)
  })
  if (news.length) users.set(id, { ...known, ...Object.fromEntries(news) })
}

const find = (user?: ObjectRef | null) => (user ? users.get(getBeingId(user)) : undefined)
/** What the cache knows of a person, else what the caller's own record says. */
const latest = <Field extends keyof UserRecord>(user: ObjectRef | null | undefined, field: Field) =>
  find(user)?.[field] ?? (typeof user === 'object' ? (user as UserRecord | null)?.[field] : undefined)
const sameBeing = (a?: ObjectRef | null, b?: ObjectRef | null) => !!a && !!b && getBeingId(a) === getBeingId(b)
const findTeam = (team: { idCode: string }) => state.teams.find(known => sameBeing(known, team))

const isDefaultAvatar = (avatar?: string | null) => !avatar || DEFAULT_AVATAR.test(avatar)

function setMembers(team: TeamRecord, members: MemberRecord[]) {
  members.forEach(member => remember(member.user))
  team.members = members
  return team
}

/** Whoever ended the partnership is gone. The first time thousands may come, so nobody is searched for. */
function mergeFriends(changed: FriendRecord[]) {
  if (!changed.length) return
  const known = new Map(friends.value.map(friend => [getBeingId(friend.user), friend]))
  for (const friend of changed) {
    const id = getBeingId(friend.user)
    if (isClass(friend, FORMER_PARTNER)) known.delete(id)
    else {
      remember(friend.user)
      known.set(id, { ...known.get(id), ...friend })
    }
  }
  friends.value = [...known.values()]
}

/** Names and avatars already seen, and the user's partners and teams, so that lists and cards show them at once. */
export const QNUserCache = {
  getUser: (user?: ObjectRef | null) => find(user),
  getUserName: (user?: ObjectRef | null) => latest(user, 'name') ?? '',
  getUserAvatar: (user?: ObjectRef | null) => latest(user, 'avatar') ?? '',
  getUserPhone: (user?: ObjectRef | null) => latest(user, 'phone') ?? '',
  getUserTags: (user?: ObjectRef | null) => latest(user, 'tags') ?? [],
  /** 1: the default avatar, drawn as letters; 0: a picture */
  getUserAvatarMode: (user?: ObjectRef | null) => (isDefaultAvatar(find(user)?.avatar) ? 1 : 0),
  isDefaultAvatar,
  isUnregistered: (name?: string) => name === UNREGISTERED,
  updateUserInfo: remember,
  /** A person as the device kept him. Whoever was heard of since is known better by now. */
  recallUser(user?: UserRecord | null) {
    if (user && !find(user)) remember(user)
  },

  get teams() {
    return state.teams
  },
  /** False until the server has told them: then an empty list says nothing. */
  get areTeamsKnown() {
    return state.areTeamsKnown
  },
  async initTeams(teamList: TeamRecord[]) {
    // members that were loaded before stay with their team
    state.teams = teamList.map(team => {
      const { members, _updateTime } = findTeam(team) ?? {}
      return { members, _updateTime, ...team }
    })
    state.areTeamsKnown = true
    state.teams.forEach(team => remember(team.creator))
  },
  async updateTeam(team: Partial<TeamRecord> & { idCode: string }) {
    const known = findTeam(team)
    return known ? Object.assign(known, team) : undefined
  },
  async initTeamMembers({ team, members }: TeamMembers) {
    return setMembers(findTeam(team) ?? team, members)
  },
  /**
   * Merges the rows that changed since the last load; rows of members who left take them out. With them come all open
   * invitations, unless they were skipped, so that one withdrawn or refused meanwhile is gone.
   */
  async updateTeamMembers({ team, members, skipInvitation }: TeamMembers & { skipInvitation?: boolean }) {
    const known = findTeam(team) ?? team
    const changed = new Set(members.map(member => getBeingId(member.user)))
    const stays = (member: MemberRecord) =>
      !changed.has(getBeingId(member.user)) && (skipInvitation || !isClass(member, TeamClass.Invitation))
    const live = members.filter(member => !isClass(member, TeamClass.FormerMember))
    return setMembers(known, [...(known.members ?? []).filter(stays), ...live])
  },

  get friends() {
    return friends.value
  },
  get friendUpdateTime() {
    return friendUpdateTime.value
  },
  async initFriends({ friendList, _updateTime }: { friendList: FriendRecord[]; _updateTime: number }) {
    friendList.forEach(friend => remember(friend.user))
    friends.value = friendList
    friendUpdateTime.value = _updateTime
  },
  /** Partners as the device kept them. */
  recallFriends({ friendList, _updateTime }: { friendList: FriendRecord[]; _updateTime: number }) {
    friendList.forEach(({ user }) => QNUserCache.recallUser(user))
    friends.value = friendList
    friendUpdateTime.value = _updateTime
  },
  /** Merges the partners that changed since the last load. */
  async updateFriends({ friendList, _updateTime }: { friendList: FriendRecord[]; _updateTime: number }) {
    mergeFriends(friendList)
    friendUpdateTime.value = _updateTime
  },
  updateFriend: (friend: FriendRecord) => mergeFriends([friend]),
}

clearOnSignOut(() => {
  users.clear()
  Object.assign(state, empty())
  friends.value = []
  friendUpdateTime.value = 0
})
