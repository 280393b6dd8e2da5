export * from './clocking'
export * from './quickClock'
export * from './promised'
