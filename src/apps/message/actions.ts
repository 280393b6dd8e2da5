export * from './room/actions'
export * from './writing/actions'
export * from './groups/actions'
export * from './promised'
