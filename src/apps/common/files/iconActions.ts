import { toast } from '@/kit/voices'
import { setEventIcon } from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { answerOf } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { chooseCover, cutSquare, type ChosenPicture } from './dialogs'

/** Lets the creator choose an event's cover, and hands back the event with it. Rejects when he gives up. */
export async function setIcon({
  object,
  vars = {},
}: CallParams<{ title?: string }> & { object: DEvent }): Promise<DEvent> {
  const { filepath: iconImageUrl } = await answerOf(chooseCover, {}, vars.title)
  const before = object.iconImageUrl
  object.iconImageUrl = iconImageUrl
  try {
    await $utils.uiService.executeBffAction(setEventIcon, { object: { idCode: object.idCode }, vars: { iconImageUrl } })
  } catch (error) {
    object.iconImageUrl = before
    $utils.qnLogs.log('设置封面出错', error)
    toast('设置失败')
    return Promise.reject()
  }
  toast('设置成功')
  return object
}

/** Lets the user cut a square out of a picture, and hands back the uploaded square. */
export const cropperImage = ({ vars }: { vars: ChosenPicture & { title?: string } }): Promise<ChosenPicture> =>
  answerOf(cutSquare, { vars }, vars.title)
