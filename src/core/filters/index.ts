/** Functions that format values for the screen. They all accept empty values. */
export * from './figures'
export * from './pictures'
export * from './times'
