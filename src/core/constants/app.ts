/** Build name of the client, and the head of every key it stores on the device. */
export const APP_NAME = 'kvsm'
export const COOK_HEAD = 'kvsm'

/** Rows that a paged list asks for at a time. */
export const PAGE_SIZE = 30

/** The app that calls about operator accounts speak for. */
export const APP_ID = 23

export const VERSION = '1.1.21'
