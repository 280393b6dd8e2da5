/*
 * Keeps two lists of project rows in local storage, one for the page and one for the topped
 * projects, under keys made from the given names. Both are removed on sign-out.
 */
import { storage } from '@/kit/storage'
import type { ListEvent } from '@/model/home'
import { $utils } from '@/services'
import { clearOnSignOut } from '@/services/signOut'

const MOST = 20

/** The rows seen last, so that the next start shows them before the server has answered. */
export function storedRows(pageName: string, toppedName: string) {
  const pageKey = () => $utils.getSettingKey_person(pageName)
  const toppedKey = () => $utils.getSettingKey_person(toppedName)
  clearOnSignOut(() => {
    storage.remove(pageKey())
    storage.remove(toppedKey())
  })
  return {
    read: () => ({
      page: storage.get<ListEvent[]>(pageKey()) ?? [],
      topped: storage.get<ListEvent[]>(toppedKey()) ?? [],
    }),
    keep(rows: ListEvent[], topped: ListEvent[]) {
      // A project given twice keeps its first place but takes the later row's data: A1, B, A2
      // becomes A2, B. Only then is the list cut to 20.
      const known = new Map(rows.map(row => [row.idCode, row]))
      storage.set(pageKey(), [...known.values()].slice(0, MOST))
      storage.set(toppedKey(), topped)
    },
  }
}
