import { urlParam } from './comDriver'

/** Page parameters that steer a form or carry live objects; a link must not set them. */
const reservedKeys = new Set([
  'id',
  'formID',
  'callback',
  'view',
  'showMode',
  'auto_load',
  'auto_call_back',
  'useComponent',
  'controls',
  'cart',
  'handler',
  'bill',
  'autologin',
  'checkLogin',
  'dyncMode',
  'name',
  'password',
])

/** The start parameters that the first page and the start page get. */
export const startParam = (): Record<string, string | undefined> =>
  Object.fromEntries(Object.entries(urlParam()).filter(([key]) => !reservedKeys.has(key)))
