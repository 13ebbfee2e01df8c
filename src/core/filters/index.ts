/** Functions that format values for the screen. */
export * from './figures'
export * from './pictures'
export * from './times'
