/*
 * Builds the menu entries for writing a task's text, moving it within its project and moving it to
 * another. Each handler first calls done and then starts its work with the given page as sender.
 */
import { dispatch } from '@/app/actions'
import { tellFailure } from '@/components/page/useActionRun'
import type { PageHandle } from '@/kit/pages'
import type { ActionRecord } from '@/model/actions'
import type { ListItem } from '@/model/eventCodes'
import { $utils } from '@/services'
import { menuEntry } from '../listItems/itemMenu'
import { isReference } from '../listItems/listItems'
import { writeText } from '../texts/writeText'

/** What a task offers beside what all lines do. `done` closes its editor. */
export function taskEntries(sender: PageHandle, item: ListItem, done: () => void): ActionRecord[] {
  // References get an empty list, so callers can append the result without checking. For other
  // lines the handlers take it that item.event is set.
  if (isReference(item)) return []
  function move() {
    // The editor is told to close before the move starts, and done isn't waited for.
    done()
    return dispatch('apps/durationevent/moveAction', { sender, object: item.event! }).catch(tellFailure)
  }
  function moveInProject() {
    done()
    const view = { viewPath: 'apps/durationevent/cards/CrdEventMoveExtra', container: 'popupEditorContainer' }
    $utils.viewService.popupCard(sender, view, { object: item.event })
  }
  function write() {
    done()
    return writeText(sender, item.event!).catch(tellFailure)
  }
  return [
    menuEntry('writeText', '编辑说明', 119, write),
    menuEntry('moveInProject', '在项目内移动', 121, moveInProject),
    menuEntry('moveAction', '移动到其他项目', 121, move),
  ]
}
