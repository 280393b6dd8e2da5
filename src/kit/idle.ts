/** Does what can wait, without taking time from the page that is being drawn. */
export const whenIdle = (work: () => unknown) => void (globalThis.requestIdleCallback ?? setTimeout)(() => void work())
