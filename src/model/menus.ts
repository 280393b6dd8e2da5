import type { ActionRecord, ViewRecord } from './actions'
import { bff } from './codes'

export interface MenuQuestion {
  group: string
  tag?: string
  view?: ViewRecord
}

/** The actions of a group that the user may run on an object. Asked again whenever a menu opens. */
export const queryAction = bff<unknown, ActionRecord[]>('kelbo.base.settings.bff.action.query')
/** The card that shows an object in a popup. */
export const queryCardView = bff<unknown, ViewRecord[]>('kelbo.base.settings.bff.cardView.query')
/** The pages that show an object, in the order of their tabs. */
export const queryViews = bff<unknown, ViewRecord[]>('morvane.config.bff.sovv')
