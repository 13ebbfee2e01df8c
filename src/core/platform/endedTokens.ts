import { readPlainValue, writePlainValue } from './plainStore'

/**
 * The protected store may miss a sign-out: browsers cut a page that has slept off from it. So the plain store knows
 * which tokens are over, by marks that do not tell the tokens.
 */
const STORAGE_KEY = 'ended_tokens'

/** More than end on one page: what the protected store still has must be among them. */
const MAX_HASHES = 50

const hashOf = (text = '') =>
  [...text].reduce((hash, character) => (hash * 31 + character.charCodeAt(0)) | 0, 0)

const endedHashes = () => (readPlainValue(STORAGE_KEY) ?? []) as number[]

export const isTokenEnded = (token: string) => endedHashes().includes(hashOf(token))

/** A token is over, and the next one, if any, counts: servers may give out the same one again. */
export function markTokenEnded(token?: string, nextToken?: string) {
  const hashes = new Set([hashOf(token), ...endedHashes()])
  hashes.delete(hashOf(nextToken))
  writePlainValue(STORAGE_KEY, [...hashes].slice(0, MAX_HASHES))
}
