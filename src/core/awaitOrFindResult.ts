/**
 * Waits for the result of a command. If the response takes long, also looks for the result on the server.
 *
 * While a command runs, the client checks every 15 seconds whether the server has already carried it out. The command
 * ends with the response or with the result of such a lookup, whichever comes first.
 *
 * Only the user who sent a command may see its result. If this user signs out while the command runs,
 * `awaitOrFindResult` waits until the same user has signed in again. It does not wait for a sign-in in two cases:
 * - Nobody was signed in when the command was sent.
 * - The server has refused the command because the sign-in has expired, and nobody has signed in since then.
 */
import { getCookieKey } from './appDriver'
import { createID, sleep } from './comDriver'
import { EVENT_CHECK_USER_AFTER } from './constants'
import { SignedOut } from './http'
import { lxapp } from './lxapp'

/**
 * Whether the server has carried out a command:
 * - yes: the result of the command, or true if the command has no result,
 * - no: false or undefined,
 * - unknown: 'unsure'.
 */
export type LookupResult<Result> = Result | boolean | 'unsure' | undefined

const LOOKUP_INTERVAL = 15_000

/** Identifies the signed-in user and company; empty while nobody is signed in. */
export const currentUserKey = () => (lxapp.operator?.id ? getCookieKey() : '')

/** Waits until the user with this key is signed in. Returns at once if the key is empty. */
export async function waitUntilSignedIn(userKey: string) {
  if (!userKey) return
  while (userKey !== currentUserKey()) await waitForNextUserCheck()
}

const waitForNextUserCheck = () =>
  new Promise<void>((resolve) => {
    const id = createID('b')
    lxapp.event.add(id, (event) => {
      if (event !== EVENT_CHECK_USER_AFTER) return
      lxapp.event.delete(id)
      resolve()
    })
  })

/** Returns the result of a command: from the response, or from `findResult` if the response takes too long. */
export async function awaitOrFindResult<Result>(
  request: Promise<Result>,
  findResult: () => Promise<LookupResult<Result>>,
): Promise<Result> {
  let sender = currentUserKey()
  let isSettled = false

  async function lookUpUntilFound() {
    for (;;) {
      await sleep(LOOKUP_INTERVAL)
      await waitUntilSignedIn(sender)
      if (isSettled) return request
      const found = await findResult().catch(() => undefined)
      const isCarriedOut = found && found !== 'unsure'
      if (isCarriedOut) return found as Result
    }
  }
  try {
    return await Promise.race([request, lookUpUntilFound()])
  } catch (error) {
    const hasSignInExpired = error instanceof SignedOut && !currentUserKey()
    // The caller needs this error at once. Without `sender`, the `finally` block does not wait for a sign-in.
    if (hasSignInExpired) sender = ''
    throw error
  } finally {
    isSettled = true
    await waitUntilSignedIn(sender)
  }
}
