import { readUnencryptedValue, writeUnencryptedValue } from './plainStore'

/**
 * The list of sign-in tokens that have ended. It contains hashes of the tokens, because it is not encrypted.
 *
 * At a sign-out, the browser can fail to delete the token from its protected store (see keyStore.ts). The token would
 * then sign the user in again at the next start. This list prevents that.
 */
const STORAGE_KEY = 'ended_tokens'

/** The list keeps the newest hashes. In the protected store, older tokens have long been replaced by newer ones. */
const MAX_HASHES = 50

const toInt32 = (number: number) => number | 0

/** A 32-bit hash, from which the token cannot be restored. */
const hashOf = (text = '') =>
  [...text].reduce((hash, character) => toInt32(hash * 31 + character.charCodeAt(0)), 0)

const endedTokenHashes = () => (readUnencryptedValue(STORAGE_KEY) ?? []) as number[]

export const isTokenEnded = (token: string) => endedTokenHashes().includes(hashOf(token))

/**
 * Adds the old token to the list when the user signs out or in. Removes the new token from the list, because the server
 * may issue a token a second time.
 */
export function markTokenEnded(oldToken?: string, newToken?: string) {
  const newestFirst = [hashOf(oldToken), ...endedTokenHashes()]
  const ended = new Set(newestFirst)
  ended.delete(hashOf(newToken))
  writeUnencryptedValue(STORAGE_KEY, [...ended].slice(0, MAX_HASHES))
}
