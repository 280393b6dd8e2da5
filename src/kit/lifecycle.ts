import { onPhone, phoneSystem } from './phone'

/** Calls `changed` when the app comes to the front (true) or leaves it (false). Returns what stops it. */
function watchFront(changed: (inFront: boolean) => void): () => void {
  if (phoneSystem === 'ios') {
    // there every question of the system takes the app's activity away, and the answer gives it back
    const listeners = import('@capacitor/app').then(({ App }) =>
      Promise.all([App.addListener('resume', () => changed(true)), App.addListener('pause', () => changed(false))]),
    )
    return () => void listeners.then(handles => handles.forEach(handle => handle.remove()))
  }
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
