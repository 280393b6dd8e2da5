import { onBeforeUnmount } from 'vue'
import { subscribe, unsubscribe, type BusHandler } from '@/services/bus'

/** Hears what is published under a tag, for as long as the component stands. */
export function onPublished<Data>(tag: string | null, classCode: string | null, hear: BusHandler<Data>) {
  const token = subscribe(tag, classCode, hear)
  onBeforeUnmount(() => unsubscribe(token))
}
