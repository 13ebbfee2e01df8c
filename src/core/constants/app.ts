export const APP_NAME = 'kvsm'
/** All keys that the client stores on the device begin with this text. */
export const COOK_HEAD = 'kvsm'

/** How many rows a list loads at a time. */
export const PAGE_SIZE = 30

/** The id of this app on the server, for requests about user accounts, such as a registration. */
export const APP_ID = 23

export const VERSION = '1.1.21'
