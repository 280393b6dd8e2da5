import { createContract } from '@/model/contracts'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { askDialog } from '@/services/dialogs'
import type { CallParams } from '@/services/params'

const { DC, uiService } = $utils

/** Takes a snapshot of an event and leads to it, where the signers are chosen. */
export async function startSigning({ object, sender }: CallParams & { object: DEvent }): Promise<void> {
  const { result } = await uiService.executeBffAction(createContract, { object: { idCode: object.idCode }, vars: {} })
  await uiService.enterField({ group: DC.GroupSovv.detailPage }, { sender, object: result })
}

interface Viewing {
  /** opens the newest one at once */
  autoEnterLastest?: boolean
}
/** The contracts of an event. */
export const viewSnapshot = ({ object, vars, sender }: CallParams<Viewing> & { object: DEvent }): Promise<unknown> =>
  askDialog(
    { sender, object, vars: { ...vars }, view: { viewPath: 'durationevent/dialogs/DlgSnapshotList' } },
    { size: 'middle', title: '快照列表' },
  ).catch(() => undefined)
