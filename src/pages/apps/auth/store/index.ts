export * from './account'
export * from './signIn'
