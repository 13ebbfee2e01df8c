import { EVENT_LOGOUT } from '../constants'
import { checkPageOpened, getCookie, isWXMini } from '../comDriver'
import { lxapp } from '../lxapp'
import { showPage } from './pages'

/** While a user check runs nobody knows who is signed in; a newer one is waited for too. */
export async function waitForUserCheck() {
  while (lxapp.userKnown) await lxapp.userKnown
}

let navigationCount = 0

/** Something else is seen from now on, or soon: a tap that still waits was meant for what was there before. */
export const cancelWaitingTaps = () => ++navigationCount

/** Lets a tap that opens a page wait, for the user check unless told. Answers whether it still counts then. */
export async function isTapStillValid(
  waitFor: Promise<unknown> | undefined = lxapp.userKnown && waitForUserCheck(),
) {
  const countAtTap = cancelWaitingTaps()
  await waitFor
  return countAtTap === navigationCount
}

/**
 * Whether an operator is signed in; asks for a sign-in where there is none, without waiting for it. Who has gone on
 * before that was known is not asked.
 */
export async function checkLogin(autoLogin = true): Promise<boolean> {
  const countBefore = navigationCount
  await waitForUserCheck()
  if (autoLogin && countBefore === navigationCount && !lxapp.isLogin && !(await retryUserCheck())) {
    if (isWXMini()) await lxapp.wxmnAutoLogin()
    else openLogin()
  }
  return lxapp.isLogin
}

/** Where nobody has said whether the stored sign-in still holds, that is asked once more, for all who wait. */
async function retryUserCheck() {
  if (!getCookie('token') || !lxapp.userUnanswered) return false
  if (!lxapp.userKnown) void lxapp.checkUser()
  await waitForUserCheck()
  return true
}

/** The same, but waits for the sign-in that it asks for. */
export async function ensureSignedIn(): Promise<boolean> {
  const isChecked = (await checkLogin(false)) || (await retryUserCheck())
  if (!isChecked && !checkPageOpened('login')) await showPage({ page: 'login' })
  return checkLogin(false)
}

let runningSignOut: Promise<void> | undefined

/** Signs out on this device. Replies that report an expired sign-in together cause one sign-out. */
export function logout(autoLogin = true): Promise<void> {
  runningSignOut ??= signOut(autoLogin).finally(() => (runningSignOut = undefined))
  return runningSignOut
}

async function signOut(autoLogin: boolean) {
  // Pages that ask for data without a sign-in would else hear of a sign-out, ask again, and never come to rest.
  if (lxapp.isLogin || getCookie('token')) {
    lxapp.leave()
    // Every open form has reset itself before the login page comes up.
    await lxapp.event.run(EVENT_LOGOUT)
  }
  if (autoLogin) openLogin()
}

/** Opens the sign-in, unless it is open. */
export function openLogin() {
  if (!checkPageOpened('login')) void showPage({ page: 'login' })
}
