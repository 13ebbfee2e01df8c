import { readPlainValue, writePlainValue } from './plainStore'

/**
 * Storage key of the tokens that are no longer valid. The protected store can miss a sign-out, because browsers
 * disconnect a sleeping page from it. Its old token would then sign the user in again. Only hashes are stored here,
 * as everybody can read them.
 */
const STORAGE_KEY = 'ended_tokens'

/**
 * More tokens than can end on one page. Otherwise the hash of the token that is still in the protected store could be
 * lost.
 */
const MAX_HASHES = 50

/** A 32-bit hash, from which the token cannot be restored. */
const hashOf = (text = '') =>
  [...text].reduce((hash, character) => (hash * 31 + character.charCodeAt(0)) | 0, 0)

const endedHashes = () => (readPlainValue(STORAGE_KEY) ?? []) as number[]

export const isTokenEnded = (token: string) => endedHashes().includes(hashOf(token))

/** Marks a token as no longer valid. `nextToken` becomes valid, because the server may issue the same token again. */
export function markTokenEnded(token?: string, nextToken?: string) {
  const hashes = new Set([hashOf(token), ...endedHashes()])
  hashes.delete(hashOf(nextToken))
  writePlainValue(STORAGE_KEY, [...hashes].slice(0, MAX_HASHES))
}
