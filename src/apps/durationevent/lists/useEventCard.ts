import { computed } from 'vue'
import { onPublished } from '@/components/onPublished'
import { usePage } from '@/kit/pages'
import { EventClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'
import { copied, ownFields } from '@/services/eventCopies/eventMerge'
import { showFailure } from '@/services/failure'
import { setMembers as chooseMembers } from '../members/actions'
import { querySubEventDetail } from '../page/loadActions'
import { useEventEdits } from '../page/useEventEdits'
import { PubsubTags } from '@/event/tags'
import { DEventUtils } from '@/event/utils'

const { DC, isSameQNObject, uiService } = $utils

interface Change {
  object?: DEvent
  changeMode?: number
}

interface EventCardList {
  changed(): void
  deleted(): void
  /** it may stand elsewhere now */
  moved(): void
}

/** What the user does with an event that is drawn as a card. Its list hears what became of it. */
export function useEventCard(event: DEvent, list: EventCardList) {
  const page = usePage()

  async function refresh() {
    try {
      await querySubEventDetail({ object: event })
    } catch (error) {
      showFailure(error)
    }
  }
  async function changed() {
    list.changed()
    await refresh()
  }
  const { write, toggleState } = useEventEdits(event, changed)

  /** It may be renamed, finished or given to somebody on another page, or on this one. */
  for (const tag of [PubsubTags.DEventTitleStateChanged, PubsubTags.DEventMember])
    onPublished(tag, EventClass.Event, (_topic, told) => {
      if (told === event || !isSameQNObject(told, event)) return
      const { members } = told
      Object.assign(event, ownFields(told), members && { members: copied(members) })
    })

  /** Whoever leaves the dialog without a change rejects it without a reason. */
  async function setMembers() {
    try {
      await chooseMembers({ object: event, sender: page })
      list.changed()
    } catch (error) {
      showFailure(error)
    }
  }

  /** What its page reports when the user comes back. */
  function objectChanged({ changeMode }: Change = {}) {
    list.changed()
    if (changeMode === DEventUtils.CHANGEMODE_DELETE) return list.deleted()
    if (!changeMode || changeMode === DEventUtils.CHANGEMODE_SETROOT) return list.moved()
    return refresh()
  }
  async function enter() {
    const { idCode, title, classCodes } = event
    const configure = { group: DC.GroupSovv.detailPage, events: { objectChanged } }
    await uiService.enterField(configure, { sender: page, object: { idCode, title, classCodes } })
  }

  return {
    isFinished: computed(() => isClass(event, EventClass.Finished)),
    toggleState,
    write,
    setMembers,
    enter,
    refresh,
  }
}
