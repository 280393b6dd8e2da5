import { withLateMark } from '@/components/page/lateMark'
import { modal } from '@/kit/voices'
import { queryAgreements } from '@/model/eventCodes'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'

/** Whether an event or a content may go with what people have signed in it, or are asked about. */
export async function mayEndAgreements({ idCode }: { idCode: string }): Promise<boolean> {
  try {
    const { result } = await withLateMark($utils.uiService.executeBffAction(queryAgreements, { object: { idCode } }))
    if (!result.length) return true
    const found = result.map(({ name, count }) => `${count}项${name}`).join('、')
    return (await modal({ title: '询问', content: `将一并删除${found}，\n确定全部删除?` })).confirm
  } catch (error) {
    showFailure(error)
    return false
  }
}
