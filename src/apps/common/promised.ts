/** The service runs these by their names, which stay as they are, odd spellings too. Nothing in the app does. */
export { getFriendShare } from './codes/shareActions'
export { gotoAppPermissionSetting } from './device/actions'
export { loadContentSettings, loadGlobalSettings } from './device/settingActions'
export { beginUpload, endUpload } from './files/actions'
export { copyMessage } from './files/copy'
export { gotoPage } from './web/navigationActions'
