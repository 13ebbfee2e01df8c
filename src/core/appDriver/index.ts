export * from './messages'
export * from './pages'
export * from './session'
export * from './signIn'
