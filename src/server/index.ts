export * from './pageData'
export * from './session'
