export * from './alarms'
export * from './creating'
export * from './opening'
export * from './schedules'
