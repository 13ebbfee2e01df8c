import { getPlain, setPlain } from './plainStore'

/**
 * The protected store may miss a sign-out: browsers cut a page that has slept off from it. So the plain store knows
 * which tokens are over, by marks that do not tell the tokens.
 */
const PLACE = 'ended_tokens'

/** More than end on one page: what the protected store still has must be among them. */
const MOST = 50

const markOf = (text = '') =>
  [...text].reduce((mark, sign) => (mark * 31 + sign.charCodeAt(0)) | 0, 0)

const marks = () => (getPlain(PLACE) ?? []) as number[]

export const hasEnded = (token: string) => marks().includes(markOf(token))

/** A token is over, and the next one, if any, counts: servers may give out the same one again. */
export function endToken(token?: string, next?: string) {
  const ended = new Set([markOf(token), ...marks()])
  ended.delete(markOf(next))
  setPlain(PLACE, [...ended].slice(0, MOST))
}
