import { urlParam } from './url'
import { isOA as isObjectOrArray } from './list'

/** These functions write to the browser console. Never log responses, tokens, passwords or WeChat identities. */
export const log = (value: unknown) => console.log(stringifyObject(value))
export const info = (value: unknown) => console.info(value)
export const warn = (value: unknown) => console.warn(value)
export const error = (value: unknown) => console.error(value)

/** Shows a value in a dialog if the URL has the parameter `debug`. This also works on phones, which have no console. */
export function debug(value: unknown) {
  if (urlParam().debug) alert(stringifyObject(value))
}

const stringifyObject = (value: unknown) => (isObjectOrArray(value) ? JSON.stringify(value) : value)
