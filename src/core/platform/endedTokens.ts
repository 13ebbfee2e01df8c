import { readUnencryptedValue, writeUnencryptedValue } from './plainStore'

/**
 * The list of sign-in tokens that have ended. The list is not encrypted, so it only contains hashes of the tokens.
 *
 * At a sign-out, the browser can fail to delete the token from its protected store (see keyStore.ts). The token would
 * then sign the user in again at the next start. This list prevents that.
 */
const STORAGE_KEY = 'ended_tokens'

/** Only the newest hashes are kept, because older tokens are no longer in the protected store. */
const MAX_HASHES = 50

const toInt32 = (number: number) => number | 0

/** A 32-bit hash, from which the token cannot be restored. */
const hashOf = (text = '') =>
  [...text].reduce((hash, character) => toInt32(hash * 31 + character.charCodeAt(0)), 0)

const endedTokenHashes = () => (readUnencryptedValue(STORAGE_KEY) ?? []) as number[]

export const isTokenEnded = (token: string) => endedTokenHashes().includes(hashOf(token))

/**
 * When the user signs in or out, adds the old token to the list of ended tokens. Removes the new token from the list,
 * because the server may issue the same token again.
 */
export function markTokenEnded(oldToken?: string, newToken?: string) {
  const newestFirst = [hashOf(oldToken), ...endedTokenHashes()]
  const newHash = hashOf(newToken)
  const ended = new Set(newestFirst.filter((hash) => hash !== newHash))
  writeUnencryptedValue(STORAGE_KEY, [...ended].slice(0, MAX_HASHES))
}
