export * from './scan'
export * from './settings'
export * from './links'
export * from './copy'
