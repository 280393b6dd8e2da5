import { computed } from 'vue'
import type { ActionRecord } from '@/model/actions'
import { ContentClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { ONLY_SELF_FILTER, UNFINISHED_FILTER, type SubEventList } from '@/model/subEvents'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import type { Notice } from '../containers/useContentCard'

/** What the opener of the filter card gets back. */
export interface FilterVars {
  object: object
  actions: (ActionRecord & { checked?: boolean })[]
}

/** Which tasks of a list the user wants to see. Each device keeps it with its other settings of the event. */
export function useTaskFilter(list: () => SubEventList, event: () => DEvent | undefined, notice: Notice) {
  const { DC, getChildSettingKey_object, uiService } = $utils
  const keyOf = (functionCode = '') =>
    `${getChildSettingKey_object(DC.settingKeys.KEY_contentLink_filter, list())}_${functionCode}`
  const isSet = (functionCode?: string) => !!event()?._settings_local?.[keyOf(functionCode)]
  const conditions = computed(() => ({
    unfinished: isSet(UNFINISHED_FILTER),
    onlySelf: isSet(ONLY_SELF_FILTER),
  }))

  /** The server says by what can be filtered. `chosen` follows also when nothing was changed. */
  async function choose(chosen: () => unknown) {
    const { idCode, classCodes } = list()
    const object = { idCode, classCodes }
    try {
      const question = { group: DC.GroupSovf.option_filter, tag: ContentClass.SubEventList }
      const { result = [] } = await uiService.queryAction(question, { object })
      const actions = result.map(action => ({ ...action, checked: isSet(action.functionCode) }))
      const confirm = ({ actions: marked }: FilterVars) => {
        const settings = Object.fromEntries(marked.map(({ functionCode, checked }) => [keyOf(functionCode), checked]))
        notice('updateLocalSettings', { settings })
        chosen()
      }
      notice('popupContentCard', {
        view: { viewPath: 'apps/durationevent/cards/CrdSubEventListFilter', container: 'popupAuthContainer' },
        body: { object, vars: { object, actions }, events: { confirm } },
      })
    } catch (error) {
      showFailure(error)
    }
  }

  return {
    conditions,
    isFiltered: computed(() => conditions.value.unfinished || conditions.value.onlySelf),
    choose,
  }
}
