import type { ContentLink, DEvent } from '@/model/events'
import { $utils } from '@/services'
import { allLinks } from '@/event/eventContext'
import { PubsubTags } from '@/event/tags'
import { DEventUtils } from '@/event/utils'

/** Asks the card of a new content to begin editing, as soon as it stands with what it shows. */
export function useAutoEditing(event: DEvent) {
  let awaited = ''

  function loaded({ idCode, content }: ContentLink) {
    if (idCode !== awaited || content?._loadState !== DEventUtils.LOADSTATE_CONTENT_LOADED) return
    awaited = ''
    void $utils.publish(PubsubTags.DEventContentLinkEditing, { idCode })
  }

  function edit(focusId: string) {
    awaited = focusId
    const link = allLinks(event).find(({ idCode }) => idCode === focusId)
    if (link) loaded(link)
  }

  return { edit, loaded }
}
