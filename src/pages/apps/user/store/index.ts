export * from './teams'
export * from './partners'
