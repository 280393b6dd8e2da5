import { dialog } from '@/services/dialogs'

/** The tasks of a list, to be sorted. Each move is kept at once. */
export const sortTasks = dialog<{ object: { idCode: string } }, never>('durationevent/dialogs/DlgSetListOrder', {
  size: 'middle',
})
