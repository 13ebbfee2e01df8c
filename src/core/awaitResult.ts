/**
 * Waits for the response to a command, although the response can get lost or take minutes.
 *
 * While a command runs, the client checks every 15 seconds whether the server has already carried it out. The command
 * ends with the response or with the result of such a lookup, whichever comes first.
 *
 * A command belongs to the user who sent it. While that user is not signed in on this page, nothing is looked up and
 * `awaitResult` does not settle; both go on when the user is back. Exceptions: an expired sign-in is reported at once
 * if nobody else has signed in, and a command that was sent while nobody was signed in waits for nobody.
 */
import { getCookieKey } from './appDriver'
import { createID, sleep } from './comDriver'
import { EVENT_CHECK_USER_AFTER } from './constants'
import { SignedOut } from './http'
import { lxapp } from './lxapp'

/**
 * What a lookup found of a command: its result, or true if there is none to return. False or undefined: it was not
 * carried out. 'unsure': that cannot be told.
 */
export type LookupResult<Result> = Result | boolean | 'unsure' | undefined

const LOOKUP_INTERVAL = 15_000

/** Identifies the signed-in user and company; empty while nobody is signed in. */
export const currentUserKey = () => (lxapp.operator?.id ? getCookieKey() : '')

/** Waits until this user is signed in on this page again. Returns at once if the key is empty. */
export async function waitUntilSignedIn(userKey: string) {
  while (userKey && userKey !== currentUserKey()) await nextUserCheck()
}

const nextUserCheck = () =>
  new Promise<void>((resolve) => {
    const id = createID('b')
    lxapp.event.add(id, (event) => {
      if (event !== EVENT_CHECK_USER_AFTER) return
      lxapp.event.delete(id)
      resolve()
    })
  })

/** Returns the response to a command, or the result that a lookup finds if the response takes too long. */
export async function awaitResult<Result>(
  request: Promise<Result>,
  findResult: () => Promise<LookupResult<Result>>,
): Promise<Result> {
  let sender = currentUserKey()
  let isSettled = false

  async function lookUpRepeatedly() {
    for (;;) {
      await sleep(LOOKUP_INTERVAL)
      await waitUntilSignedIn(sender)
      if (isSettled) return request
      const found = await findResult().catch(() => undefined)
      if (found && found !== 'unsure') return found as Result
    }
  }
  try {
    return await Promise.race([request, lookUpRepeatedly()])
  } catch (error) {
    if (error instanceof SignedOut && !currentUserKey()) sender = ''
    throw error
  } finally {
    isSettled = true
    await waitUntilSignedIn(sender)
  }
}
