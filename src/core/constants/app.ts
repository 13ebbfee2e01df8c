/** The name of the client, and the beginning of all keys that it stores on the device. */
export const APP_NAME = 'kvsm'
export const COOK_HEAD = 'kvsm'

/** How many rows a list loads at a time. */
export const PAGE_SIZE = 30

/** The app id for requests about user accounts: registration and forgotten passwords. */
export const APP_ID = 23

export const VERSION = '1.1.21'
