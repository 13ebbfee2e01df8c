import { isSecret, readSecret, writeSecret } from '../platform/keyStore'
import { readPlainValue, writePlainValue } from '../platform/plainStore'

export { onStored } from '../platform/plainStore'

/**
 * Stores a value on this device, until it expires after `seconds` if they are given. The value null deletes the entry.
 * Passwords and tokens are kept in the protected store.
 */
export const setCookie = (key: string, value: unknown, options?: { seconds?: number }) =>
  isSecret(key) ? writeSecret(key, value) : writePlainValue(key, value, options)

export const getCookie = (key: string) => (isSecret(key) ? readSecret(key) : readPlainValue(key))
