export * from './clocking'
export * from './leave'
export * from './quickClock'
