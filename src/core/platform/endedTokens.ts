import { readUnencryptedValue, writeUnencryptedValue } from './plainStore'

/**
 * Storage key of the list of tokens that are no longer valid.
 *
 * The token of the signed-in user is kept in a protected store (see keyStore.ts). Browsers can disconnect a page in the
 * background from this store. A sign-out then fails to delete the token, which would sign the user in again at the next
 * start. This list prevents that. The list itself is not protected, so it only contains hashes of the tokens.
 */
const STORAGE_KEY = 'ended_tokens'

/**
 * Length of the list. The oldest hashes are dropped. A token that a failed sign-out has left in the protected store
 * must still be in the list at the next start.
 */
const MAX_HASHES = 50

/** A 32-bit hash, from which the token cannot be restored. */
const hashOf = (text = '') =>
  [...text].reduce((hash, character) => (hash * 31 + character.charCodeAt(0)) | 0, 0)

const endedTokenHashes = () => (readUnencryptedValue(STORAGE_KEY) ?? []) as number[]

export const isTokenEnded = (token: string) => endedTokenHashes().includes(hashOf(token))

/**
 * Adds a token to the list of tokens that are no longer valid. `validToken` is the token that replaces it. The server
 * may issue a token a second time, so `validToken` is removed from the list.
 */
export function markTokenEnded(token?: string, validToken?: string) {
  const newestFirst = new Set([hashOf(token), ...endedTokenHashes()])
  newestFirst.delete(hashOf(validToken))
  writeUnencryptedValue(STORAGE_KEY, [...newestFirst].slice(0, MAX_HASHES))
}
