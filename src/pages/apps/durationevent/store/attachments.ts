/*
 * Opens the attachment dialog with just the project's id, class codes and title. The promise
 * resolves without waiting for the dialog.
 */
import type { PageHandle } from '@/kit/pages'
import type { DEvent } from '@/model/events'
import { showDialog } from '@/services/dialogs'

/** All files of a project. */
export async function viewAttachment({ object, sender }: { object: DEvent; sender?: PageHandle }): Promise<void> {
  const { idCode, classCodes, title } = object
  const view = { viewPath: 'osm/pages/FrmAttachment', title: '项目附件' }
  showDialog(sender, { size: 'large' }, { object: { idCode, classCodes, title }, view })
}
