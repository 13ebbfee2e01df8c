import { getCookieKey } from './appDriver'
import { createID, sleep } from './comDriver'
import { EVENT_CHECK_USER_AFTER } from './constants'
import { SignedOut } from './http'
import { lxapp } from './lxapp'

/** What a command has made, as far as that can be found out; `true` where nothing can be named. */
export type Found<Made> = Made | boolean | 'unsure' | undefined

/** How often it is looked whether a command was carried out whose answer has not come yet. */
const AGAIN = 15_000

/** Who is signed in, and at which company; nothing while nobody is. */
export const whoIsHere = () => (lxapp.operator?.id ? getCookieKey() : '')

/** Waits until a person is signed in here again; for nobody at once. */
export async function untilBack(person: string) {
  while (person && person !== whoIsHere()) await nextSignIn()
}

const nextSignIn = () =>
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
export async function answerOf<Made>(
  sending: Promise<Made>,
  find: () => Promise<Found<Made>>,
): Promise<Made> {
  let sender = whoIsHere()
  let hasEnded = false

  async function lookAgain() {
    for (;;) {
      await sleep(AGAIN)
      await untilBack(sender)
      if (hasEnded) return sending
      const found = await find().catch(() => undefined)
      if (found && found !== 'unsure') return found as Made
    }
  }
  try {
    return await Promise.race([sending, lookAgain()])
  } catch (error) {
    if (error instanceof SignedOut && !whoIsHere()) sender = ''
    throw error
  } finally {
    hasEnded = true
    await untilBack(sender)
  }
}
