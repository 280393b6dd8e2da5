import { storage } from '@/kit/storage'
import type { ListEvent } from '@/model/home'
import { $utils } from '@/services'
import { clearOnSignOut } from '@/services/signOut'

const { DC, getSettingKey_person } = $utils
const pageKey = () => getSettingKey_person(DC.settingKeys.KEY_home_project_mine)
const toppedKey = () => getSettingKey_person('home_project_topped')
const MOST = 20

/** The projects seen last, so that the next start shows them before the server has answered. */
export const storedProjects = {
  read: () => ({
    page: storage.get<ListEvent[]>(pageKey()) ?? [],
    topped: storage.get<ListEvent[]>(toppedKey()) ?? [],
  }),
  keep(rows: ListEvent[], topped: ListEvent[]) {
    const known = new Map(rows.map(row => [row.idCode, row]))
    storage.set(pageKey(), [...known.values()].slice(0, MOST))
    storage.set(toppedKey(), topped)
  },
}

clearOnSignOut(() => {
  storage.remove(pageKey())
  storage.remove(toppedKey())
})
