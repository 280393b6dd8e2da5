import { storage } from '@/kit/storage'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'

const keyOf = (event: DEvent) => $utils.getSettingKey_object('newsSeen', event)

/** Somebody else wrote in the event since the user last looked at its news. */
export const hasNews = (event: DEvent) =>
  event.content?.lastModifyUser?.idCode !== $utils.DC.getSubject().idCode &&
  (event.content?.lastModifyTime ?? '') > (storage.get<string>(keyOf(event)) ?? '')

export const seeNews = (event: DEvent) => storage.set(keyOf(event), event.lastModifyTime)
