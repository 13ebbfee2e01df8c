import { isSecret, readSecret, writeSecret } from '../platform/keyStore'
import { readUnencryptedValue, writeUnencryptedValue } from '../platform/plainStore'

export { onStored } from '../platform/plainStore'

/**
 * Stores a value on this device. With the option `seconds`, the value expires after that time. The value null deletes
 * the entry. Passwords and tokens are stored in a protected place (see `keyStore.ts`).
 */
export const setCookie = (key: string, value: unknown, options?: { seconds?: number }) =>
  isSecret(key) ? writeSecret(key, value) : writeUnencryptedValue(key, value, options)

export const getCookie = (key: string) =>
  isSecret(key) ? readSecret(key) : readUnencryptedValue(key)
