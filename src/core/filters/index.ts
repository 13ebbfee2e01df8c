/** How screens write values. An empty value never fails. */
export * from './figures'
export * from './pictures'
export * from './times'
