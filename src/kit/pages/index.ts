export { createPage } from './entry'
export {
  nameSubject,
  onBackPress,
  onHide,
  onLoad,
  onPullDownRefresh,
  onShow,
  onTitleBarButton,
  onUnload,
  providePage,
  usePage,
} from './hooks'
export { isPage, loadView, readViewAhead, registerPages } from './registry'
export {
  currentPage,
  navigateBack,
  navigateTo,
  openPages,
  pressBack,
  redirectTo,
  reLaunch,
  startPages,
  switchTab,
} from './stack'
export { setTabBadge, setTabDot } from './tabBar'
export type * from './types'
