import type { PageHandle } from '@/kit/pages'
import type { ActionRecord } from '@/model/actions'
import { EventRight } from '@/model/eventClasses'
import type { ListItem } from '@/model/eventCodes'
import { isDenied } from '@/model/events'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { menuEntry } from '@/event/items/itemMenu'
import { isReference } from '@/event/items/listItems'
import { moveAction } from './actions'

/** What takes a task out of its event. `done` closes its editor. */
export function taskEntries(sender: PageHandle, item: ListItem, done: () => void): ActionRecord[] {
  if (isReference(item) || isDenied(item.event, EventRight.editPlace)) return []
  function move() {
    done()
    return moveAction({ sender, object: item.event! }).catch(showFailure)
  }
  function moveInProject() {
    done()
    const view = { viewPath: 'apps/durationevent/cards/CrdEventMoveExtra', container: 'popupEditorContainer' } as const
    $utils.viewService.popupCard(sender, view, { object: item.event })
  }
  return [
    menuEntry('moveInProject', '在项目内移动', 121, moveInProject),
    menuEntry('moveAction', '移动到其他项目', 121, move),
  ]
}
