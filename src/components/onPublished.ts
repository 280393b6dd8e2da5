import { onBeforeUnmount } from 'vue'
import { $utils } from '@/services'
import type { BusHandler, Carried, Tag } from '@/services/bus'

/** Hears what is published under a tag, for as long as the component stands. */
export function onPublished<T extends Tag>(tag: T, classCode: string | null, hear: BusHandler<Carried<T>>) {
  const token = $utils.subscribe(tag, classCode, hear)
  onBeforeUnmount(() => $utils.unsubscribe(token))
}
