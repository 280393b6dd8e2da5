import { signsOf } from '@/model/signs'
import { EventClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { getBeingId, isClass, type ObjectRef } from '@/model/objects'
import { $utils } from '@/services'

/** How a state is drawn on a card. */
interface StateTag {
  title: string
  color?: string
  bgColor?: string
}

export const textUtils = {
  /** The element id of an object's card. */
  getCardId: (object: ObjectRef) => `Card_${getBeingId(object)}`,

  buildEventTags(event?: Partial<DEvent> | null): StateTag[] {
    const styles = $utils.uiService.getContentSettingGroup('style.state') as Record<string, StateTag> | undefined
    return (event?.classCodes ?? []).flatMap(classCode => styles?.[classCode] ?? [])
  },

  /** Templates and snapshots always come from the server. */
  disableCache: (object?: { classCodes?: string[] } | null) =>
    isClass(object, EventClass.Template) || isClass(object, EventClass.Snapshot),

  /** The longest beginning that fits, where characters beyond Latin-1 count twice. */
  subByteString(text: string, limit: number): string {
    let end = 0
    let used = 0
    // by whole signs: half of a surrogate pair could never be sent to the server
    for (const character of signsOf(text ?? '')) {
      for (let i = 0; i < character.length; i++) used += character.charCodeAt(i) > 255 ? 2 : 1
      if (used > limit) break
      end += character.length
    }
    return (text ?? '').slice(0, end)
  },
}
