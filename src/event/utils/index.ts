import { leaderUtils } from './leaders'
import { memberUtils } from './members'
import { changeModes, loadStates } from './states'
import { textUtils } from './texts'

/** How every page, card and action of the event feature reads events and their members. */
export const DEventUtils = { ...loadStates, ...changeModes, ...memberUtils, ...leaderUtils, ...textUtils }
