import { watch } from 'vue'
import { EventClass, EventRight } from '@/model/eventClasses'
import { isGranted, type DEvent } from '@/model/events'
import { $utils } from '@/services'
import { DEventUtils } from '@/event/utils'

const { DC, qnLogs, skinUtils, uiService } = $utils

/** The title bar of every page that shows an event or what belongs to it. */
export const eventBar = {
  rightMode: 'menu',
  group_menu: 'menu',
  tag_menu: EventClass.Event,
  customBgColor: skinUtils.getSkinValue('kelbo_de_info_header_bg_color'),
  customColor: skinUtils.getSkinValue('kelbo_de_info_header_text_color'),
} as const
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

/** Once the page has loaded its event: until then it is asking for the same itself. */
export const onceLoaded = (event: () => DEvent, complete: (event: DEvent) => unknown) =>
  watch(
    () => event()._loadState === DEventUtils.LOADSTATE_EVENT_LOADED,
    isLoaded => isLoaded && void complete(event()),
    { immediate: true },
  )

/** A record from elsewhere may not say yet what the user may do. */
export async function completeOptions(event: DEvent) {
  if (!event.idCode || event._settings?.option) return
  try {
    const { idCode, classCodes } = event
    const question = { group: DC.GroupSovf.option, tag: EventClass.Event }
    const { result } = await uiService.queryAction(question, { object: { idCode, classCodes } })
    // the page may have loaded it anew meanwhile
    event._settings = { option: result ?? [], ...event._settings }
  } catch (error) {
    qnLogs.log('获取事项权限出错', error)
  }
}
