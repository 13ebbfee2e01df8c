export * from './cartLine'
export * from './pages'
export * from './session'
export * from './signIn'
