import { urlParam } from './comDriver'

/**
 * Page parameters that only the client's own code may set. They are ignored in the URL, so that a link from outside
 * cannot control how a page works.
 */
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

/** All URL parameters except the reserved ones, for the main page and for the page that a shared link opens. */
export const getStartParams = (): Record<string, string | undefined> =>
  Object.fromEntries(Object.entries(urlParam()).filter(([key]) => !reservedKeys.has(key)))
