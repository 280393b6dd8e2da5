import { toast } from '@/kit/voices'
import { setEventIcon } from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { askDialog } from '@/services/dialogs'
import type { CallParams } from '@/services/params'

const TITLE = '设置封面'

/** A picture as the dialogs hand it over: uploaded, or still on this device. */
export interface ChosenPicture {
  filepath: string
  filename?: string
  isLocal?: boolean
}
interface IconVars {
  title?: string
  icon?: string
}

/** Lets the creator choose an event's cover, and hands back the event with it. Rejects when he gives up. */
export async function setIcon({ object, vars = {} }: CallParams<IconVars> & { object: DEvent }): Promise<DEvent> {
  const { title = TITLE, icon = object.iconImageUrl } = vars
  const view = { viewPath: 'common/dialogs/DlgImageGrid', title }
  const { filepath: iconImageUrl } = await askDialog<ChosenPicture>({ object, vars: { ...vars, title, icon }, view })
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
  askDialog({ vars: { ...vars }, view: { viewPath: 'common/dialogs/DlgSetIcon', title: vars.title ?? TITLE } })
