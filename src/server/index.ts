export * from './basic'
export * from './pageData'
export * from './session'
export * from './system'
