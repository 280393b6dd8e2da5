import { onPhone } from './phone'

/** Calls `changed` when the app comes to the front (true) or leaves it (false). Returns what stops it. */
function watchFront(changed: (inFront: boolean) => void): () => void {
  if (onPhone) {
    const listener = import('@capacitor/app').then(({ App }) =>
      App.addListener('appStateChange', ({ isActive }) => changed(isActive)),
    )
    return () => void listener.then(handle => handle.remove())
  }
  const hear = () => changed(!document.hidden)
  document.addEventListener('visibilitychange', hear)
  return () => document.removeEventListener('visibilitychange', hear)
}

export const isAppShown = () => !document.hidden
/** The app came back to the front; not called for its start. */
export const onAppShow = (fn: () => void) => watchFront(inFront => inFront && fn())
export const onAppHide = (fn: () => void) => watchFront(inFront => !inFront && fn())
