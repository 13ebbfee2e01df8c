import { readUnencryptedValue, writeUnencryptedValue } from './plainStore'

/**
 * Storage key of the list of tokens that are no longer valid.
 *
 * The current token is kept in a protected store (see keyStore.ts). Browsers disconnect a sleeping page from this
 * store. A sign-out may then fail to delete the token there, and the token would sign the user in again at the next
 * start. This list prevents that. The list itself is not protected, so it only contains hashes of the tokens.
 */
const STORAGE_KEY = 'ended_tokens'

/**
 * Length of the list. The oldest hashes are dropped. The list must be long enough to still contain the token that a
 * failed sign-out has left in the protected store.
 */
const MAX_HASHES = 50

/** A 32-bit hash, from which the token cannot be restored. */
const hashOf = (text = '') =>
  [...text].reduce((hash, character) => (hash * 31 + character.charCodeAt(0)) | 0, 0)

const endedTokenHashes = () => (readUnencryptedValue(STORAGE_KEY) ?? []) as number[]

export const isTokenEnded = (token: string) => endedTokenHashes().includes(hashOf(token))

/**
 * Marks a token as no longer valid. `nextToken` is the token that replaces it. The server may issue the same token
 * again, so `nextToken` is removed from the list.
 */
export function markTokenEnded(token?: string, nextToken?: string) {
  const newestFirst = new Set([hashOf(token), ...endedTokenHashes()])
  newestFirst.delete(hashOf(nextToken))
  writeUnencryptedValue(STORAGE_KEY, [...newestFirst].slice(0, MAX_HASHES))
}
