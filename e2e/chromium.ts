/**
 * Chromium's own menus, of which each new phone would draw two that nobody sees: a third of its start. Pages from
 * elsewhere may ask this computer, where the roads' servers are. Since only the last list counts, what Playwright turns
 * off stands here again.
 */
const withoutFeatures = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'LocalNetworkAccessChecks',
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
]

/** What the roads' browsers start with. */
export const usualArgs = ['--no-sandbox', `--disable-features=${withoutFeatures.join(',')}`]
