import { phoneUtils } from '@/services/phoneUtils'

/** What start-up knows and the pages read; it lives as long as the app runs. */
export const globalData = {
  /** until the first page stands */
  isLaunching: false,
  /** a login runs; notifications tapped meanwhile wait for its end */
  isLogging: false,
  /** the launch address asked for a page without content: "hide" */
  mode: '',
  /** empty until the push service has answered */
  clientId: '',
  clientType: phoneUtils.CLIENTTYPE_VNT_APP as number,
  manufacturer: '',
  deviceType: -1,
}
