export * from './teams'
export * from './teamInvitations'
export * from './teamMembers'
export * from './partners'
