import type { EditedText } from '@/apps/durationevent/texts/storedText'
import { dialog } from '@/services/dialogs'

/** A text with its files, and with the title of an event. It is saved before the answer comes. */
export const editText = dialog<EditedText>('durationevent/dialogs/DlgEventCardEditor')
