export * from './account/actions'
export * from './login/actions'
export * from './promised'
