export * from './settings'
export * from './links'
