import type { ActionRecord } from '@/model/actions'
import type { ItemList } from '@/model/eventCodes'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { useEvent } from '../eventContext'

/** What the opener of the filter card gets back. */
export interface FilterVars {
  object: object
  actions: (ActionRecord & { checked?: boolean })[]
}

/** By what the user filters a list of this kind. Each device keeps it with its other settings of the event. */
export function useListFilter(kind: string, list: () => ItemList) {
  const event = useEvent()
  const { DC, getChildSettingKey_object, uiService } = $utils
  const keyOf = (functionCode = '') =>
    `${getChildSettingKey_object(DC.settingKeys.KEY_contentLink_filter, list())}_${functionCode}`
  const isSet = (functionCode?: string) => !!event?.devent._settings_local?.[keyOf(functionCode)]

  /** The server says by what can be filtered. `chosen` follows also when nothing was changed. */
  async function choose(chosen: () => unknown) {
    const { idCode, classCodes } = list()
    const object = { idCode, classCodes }
    try {
      const { result = [] } = await uiService.queryAction({ group: DC.GroupSovf.option_filter, tag: kind }, { object })
      const actions = result.map(action => ({ ...action, checked: isSet(action.functionCode) }))
      const confirm = ({ actions: marked }: FilterVars) => {
        const settings = Object.fromEntries(
          marked.map(({ functionCode, checked }) => [keyOf(functionCode), checked || undefined]),
        )
        event?.arrange(settings)
        chosen()
      }
      event?.popup(
        { viewPath: 'apps/durationevent/cards/CrdSubEventListFilter', container: 'popupAuthContainer' },
        { object, vars: { object, actions }, events: { confirm } },
      )
    } catch (error) {
      showFailure(error)
    }
  }

  return { isSet, choose }
}
