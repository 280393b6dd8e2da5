import { dialog } from '@/services/dialogs'
import type { EditedText } from './storedText'

/** A text with its files. It is saved before the answer comes. */
export const editText = dialog<EditedText>('durationevent/dialogs/DlgEventCardEditor')
