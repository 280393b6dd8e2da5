export * from './account/actions'
export * from './login/actions'
