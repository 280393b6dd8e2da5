import { EventRight } from '@/model/eventClasses'
import { isGranted, type DEvent } from '@/model/events'
import { $utils } from '@/services'

const { DC, qnLogs, uiService } = $utils

/** How a title bar names an event: by its kind, or by who publishes it. */
export const kindOf = ({ _settings }: DEvent) =>
  _settings?.['style.tag']?.find(({ clientOptions }) => clientOptions)?.clientOptions as
    { title?: string; showTenant?: boolean } | undefined

export const isReadonly = ({ object, readonly }: HeadParams) => readonly || isGranted(object, EventRight.readonly)

/** What a page gives to the card that stands in its title bar. */
export interface HeadParams {
  object: DEvent
  readonly?: boolean
}

/** A record from elsewhere may not say yet what the user may do. */
export async function completeOptions(event: DEvent) {
  if (!event.idCode || event._settings?.option) return
  try {
    const { idCode, classCodes } = event
    const { result } = await uiService.queryAction({ group: DC.GroupSovf.option }, { object: { idCode, classCodes } })
    event._settings = { ...event._settings, option: result ?? [] }
  } catch (error) {
    qnLogs.log('获取事项权限出错', error)
  }
}
