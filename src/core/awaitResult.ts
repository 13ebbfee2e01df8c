import { getCookieKey } from './appDriver'
import { createID, sleep } from './comDriver'
import { EVENT_CHECK_USER_AFTER } from './constants'
import { SignedOut } from './http'
import { lxapp } from './lxapp'

/** What a command has made, as far as that can be found out; `true` where nothing can be named. */
export type LookupResult<Result> = Result | boolean | 'unsure' | undefined

/** How often it is looked whether a command was carried out whose answer has not come yet. */
const LOOKUP_INTERVAL = 15_000

/** Who is signed in, and at which company; nothing while nobody is. */
export const currentUserKey = () => (lxapp.operator?.id ? getCookieKey() : '')

/** Waits until a person is signed in here again; for nobody at once. */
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

/**
 * What a command answers, or what it is found to have made where its answer takes too long. It belongs to who sent it:
 * while they are not signed in here nobody looks for it, and nobody hears how it has ended. Only that the sign-in has
 * expired is told at once.
 */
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
