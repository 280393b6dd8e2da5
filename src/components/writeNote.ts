import { showFailure } from '@/services/failure'

interface Steps<Note> {
  /** rejects when the user gives up */
  ask(note: Note): Promise<Note>
  save(note: Note): Promise<unknown>
  giveUp?(): unknown
}

/** Lets the user write a note until it is saved or given up; what the server refuses stays offered. */
export async function writeNote<Note>(note: Note, { ask, save, giveUp }: Steps<Note>): Promise<Note> {
  try {
    for (;;) {
      note = await ask(note)
      try {
        await save(note)
        return note
      } catch (error) {
        showFailure(error, '保存失败')
      }
    }
  } catch (left) {
    giveUp?.()
    throw left
  }
}
