import { isSecret, readSecret, writeSecret } from '../platform/keyStore'
import { readPlainValue, writePlainValue } from '../platform/plainStore'

export { onStored } from '../platform/plainStore'

/** Keeps a value on this device, a secret in the protected store; null clears it. */
export const setCookie = (key: string, value: unknown, options?: { seconds?: number }) =>
  isSecret(key) ? writeSecret(key, value) : writePlainValue(key, value, options)

export const getCookie = (key: string) => (isSecret(key) ? readSecret(key) : readPlainValue(key))
