import { storage } from '@/kit/storage'
import type { FollowedEvent } from '@/model/followed'
import type { Dashboard, ListEvent } from '@/model/home'
import { $utils } from '@/services'
import { clearOnSignOut } from '@/services/signOut'

const { DC, getSettingKey_person } = $utils

/** What the user saw last, to stand there at the next start until the server has answered. */
function stored<Value>(name: string) {
  const key = () => getSettingKey_person(name)
  clearOnSignOut(() => storage.remove(key()))
  return {
    read: () => storage.get<Value>(key()),
    keep: (value: Value) => storage.set(key(), value),
  }
}

// all in one file: a logout forgets them, whichever of the lists was opened
export const storedProjects = {
  page: stored<ListEvent[]>(DC.settingKeys.KEY_home_project_mine),
  topped: stored<ListEvent[]>('home_project_topped'),
}
export const storedConferences = {
  page: stored<ListEvent[]>('home_conference_mine'),
  topped: stored<ListEvent[]>('home_conference_topped'),
}
export const storedDashboard = stored<Dashboard>(DC.settingKeys.KEY_home_dashboard)
export const storedFollowed = stored<FollowedEvent[]>(DC.settingKeys.KEY_home_toppedDE)
