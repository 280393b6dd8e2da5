/** Browsers open pickers and windows only for a few seconds after the user's last tap. */
const LASTS = 4000

let last = -Infinity
const remember = () => (last = performance.now())
for (const name of ['pointerup', 'keydown']) globalThis.addEventListener?.(name, remember, { capture: true })

/** Whether the last tap still counts; older systems don't say it. */
export const isTapFresh = () => globalThis.navigator?.userActivation?.isActive ?? performance.now() - last < LASTS
