import { onBeforeUnmount } from 'vue'
import { subscribe, unsubscribe, type BusHandler, type Carried, type Tag } from '@/services/bus'

/** Hears what is published under a tag, for as long as the component stands. */
export function onPublished<T extends Tag>(tag: T, classCode: string | null, hear: BusHandler<Carried<T>>) {
  const token = subscribe(tag, classCode, hear)
  onBeforeUnmount(() => unsubscribe(token))
}
