import { isSecret, readSecret, writeSecret } from '../platform/keyStore'
import { readPlainValue, writePlainValue } from '../platform/plainStore'

export { onStored } from '../platform/plainStore'

/** Stores a value on this device; passwords and tokens go to the protected store. null deletes the value. */
export const setCookie = (key: string, value: unknown, options?: { seconds?: number }) =>
  isSecret(key) ? writeSecret(key, value) : writePlainValue(key, value, options)

export const getCookie = (key: string) => (isSecret(key) ? readSecret(key) : readPlainValue(key))
