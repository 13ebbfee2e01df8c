import { urlParam } from './comDriver'

/**
 * Page parameters that only the client's own code may set, as they control a form or hold objects. In the address of
 * the client they are ignored. Otherwise a link from outside could set them.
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

/** The parameters in the address of the client that are passed to the first page and to the start page. */
export const getStartParams = (): Record<string, string | undefined> =>
  Object.fromEntries(Object.entries(urlParam()).filter(([key]) => !reservedKeys.has(key)))
