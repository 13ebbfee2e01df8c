import { urlParam } from './address'
import { isOA } from './list'

/** These functions write to the browser console. Never log responses, tokens, passwords or WeChat identities. */
export const log = (value: unknown) => console.log(asText(value))
export const info = (value: unknown) => console.info(value)
export const warn = (value: unknown) => console.warn(value)
export const error = (value: unknown) => console.error(value)

export function debug(value: unknown) {
  if (urlParam().debug) alert(asText(value))
}

const asText = (value: unknown) => (isOA(value) ? JSON.stringify(value) : value)
