import { ref } from 'vue'
import { storage } from '@/kit/storage'
import type { FriendRecord, MemberRecord, TeamRecord } from '@/model/teams'
import { $utils } from '@/services'
import { clearOnSignOut } from '@/services/signOut'

const { DC, getSettingKey_person, isSameQNObject, qnLogs, QNUserCache } = $utils
const MAX_CONTACTS = 10

/** Null until somebody needs the list. From then on each change is written back at once. */
const recentContacts = ref<MemberRecord[] | null>(null)
clearOnSignOut(() => (recentContacts.value = null))

/** The user's people, as screens bind to them. Partners and teams are the user cache's own lists, so nothing has to be kept in step. */
export const userState = {
  get teamList(): TeamRecord[] {
    return QNUserCache.teams
  },
  get friendCache(): { list: FriendRecord[]; _updateTime: number } {
    return { list: QNUserCache.friends, _updateTime: QNUserCache.friendUpdateTime }
  },
  /** Whom the user picked lately, the latest first. */
  get recentContacts(): MemberRecord[] {
    return recentContacts.value ?? []
  },
}

const key = () => getSettingKey_person(DC.settingKeys.KEY_recent_contacts)

function save(list: MemberRecord[], failure: string) {
  recentContacts.value = list
  try {
    storage.set(key(), JSON.stringify(list))
  } catch (error) {
    qnLogs.log(failure, error)
  }
}

/** Everybody but the entry's person; undefined for an entry that names nobody. */
function without(object?: Partial<MemberRecord> | null) {
  if (!object?.idCode || !object.user) return undefined
  if (!recentContacts.value) mutations.loadRecentContacts()
  return recentContacts.value?.filter(({ user }) => !isSameQNObject(user, object.user))
}

type Given = { object?: Partial<MemberRecord> | null }

export const mutations = {
  loadRecentContacts() {
    try {
      recentContacts.value = JSON.parse(storage.get<string>(key()) || '[]') as MemberRecord[]
    } catch (error) {
      qnLogs.log('加载最近联系人出错', error)
      recentContacts.value ??= []
    }
  },
  addRecentContact({ object }: Given) {
    const others = without(object)
    if (others) save([object as MemberRecord, ...others].slice(0, MAX_CONTACTS), '添加最近联系人出错')
  },
  delRecentContact({ object }: Given) {
    const others = without(object)
    if (others && others.length < userState.recentContacts.length) save(others, '删除最联系人出错')
  },
}
