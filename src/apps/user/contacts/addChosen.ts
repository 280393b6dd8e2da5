import { whileLoading } from '@/components/page/underMark'
import { writeNote } from '@/components/writeNote'
import type { SelectRow } from './protocol'
import { showSelectContactList } from './showSelectContactList'

type Choosing = Parameters<typeof showSelectContactList>[0]
type Answer = Awaited<ReturnType<typeof showSelectContactList>>

/**
 * Lets the user choose people and adds them. Who couldn't be added is offered again. Says whether others were asked by
 * phone number, beside them or alone. Rejects without a reason when he leaves.
 */
export async function addChosen(
  { vars, ...choosing }: Choosing,
  title: string,
  add: (persons: SelectRow[]) => Promise<unknown>,
  onAnswer?: (answer: Answer) => unknown,
): Promise<boolean> {
  let hasInvited = false
  await writeNote<SelectRow[]>([], {
    async ask(ticked) {
      const answer = await showSelectContactList({ ...choosing, vars: { ...vars, ticked } }, title)
      onAnswer?.(answer)
      hasInvited ||= !!answer.isInvitation
      return (answer.isInvitation ? answer.ticked : answer.persons) ?? []
    },
    save: async persons => persons.length && whileLoading(() => add(persons), '执行中...'),
  }).catch((left: unknown) => hasInvited || Promise.reject(left as Error))
  return hasInvited
}
