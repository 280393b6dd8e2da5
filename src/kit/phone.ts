type Bridge = { getPlatform(): string; isNativePlatform(): boolean }

/** The packaged app's web view carries this bridge before any script of ours runs; a browser has none. */
const bridge = (globalThis as { Capacitor?: Bridge }).Capacitor

export const onPhone = bridge?.isNativePlatform() === true
export const phoneSystem = onPhone ? (bridge!.getPlatform() as 'ios' | 'android') : 'web'
