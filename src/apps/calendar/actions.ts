export * from './schedule/alarmActions'
export * from './schedule/creatingActions'
export * from './schedule/openingActions'
export * from './schedule/actions'
