import { whileLoading } from '@/components/page/underMark'
import { getAttendanceGroup } from '@/model/attendance'
import { applyTemplateInfo, newFlowTask } from '@/model/eventCodes'
import { currentPage } from '@/kit/pages'
import { complete, create } from '@/event/creating'
import { untilTooLong, waitForServer } from '@/event/waitForServer'
import { $utils } from '@/services'
import { Failure } from '@/services/failure'
import type { CallParams } from '@/services/params'
import { openApplication } from './application'

/** Opens a request for leave, filled from the company's own template. */
export async function askForLeave({ vars }: CallParams<{ tenant?: { idCode?: string } }> = {}): Promise<void> {
  const idCode = vars?.tenant?.idCode
  if (!idCode) throw new Failure('请指定公司')
  const { executeBffAction } = $utils.uiService
  await whileLoading(async () => {
    const { result: group } = await executeBffAction(getAttendanceGroup, { vars: { tenant: { idCode } } })
    const templateInfo = group?.leaveTemplateInfo
    if (!templateInfo?.idCode) throw new Failure('请设置请假模版')
    const event = await create(newFlowTask, { idCode })
    await complete(event, () => executeBffAction(applyTemplateInfo, { vars: { object: event, templateInfo } }))
    await waitForServer(event, untilTooLong())
    await openApplication(event, currentPage())
  })
}
