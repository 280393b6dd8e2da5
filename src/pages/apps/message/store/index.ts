export * from './inbox'
export * from './messages'
export * from './sending'
export * from './topics'
