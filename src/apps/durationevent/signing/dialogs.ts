import type { DEvent } from '@/model/events'
import { dialog } from '@/services/dialogs'

export interface Viewing {
  /** opens the newest one at once */
  autoEnterLastest?: boolean
}
/** The contracts of an event. */
export const browseContracts = dialog<{ object: DEvent; vars?: Viewing }, never>(
  'durationevent/dialogs/DlgSnapshotList',
  {
    size: 'middle',
  },
)
