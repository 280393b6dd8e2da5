export * from './promised'
