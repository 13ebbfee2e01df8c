import { EVENT_LOGOUT } from '../constants'
import { checkPageOpened, getCookie, isWXMini } from '../comDriver'
import { lxapp } from '../lxapp'
import { showPage } from './pages'

/** Waits until no user check is running. Before that, it is unknown who is signed in. */
export async function waitForUserCheck() {
  while (lxapp.userKnown) await lxapp.userKnown
}

let navigationCount = 0

/**
 * Call this when the user moves on to another page or tab. Taps that are still waiting were meant for what was shown
 * before, so `isTapStillValid` returns false for them.
 */
export const cancelWaitingTaps = () => void navigationCount++

/**
 * For a tap that opens a page. Waits for the user check, or for `waitFor`, and returns whether the tap still counts:
 * the user has neither tapped again nor moved on meanwhile.
 */
export async function isTapStillValid(
  waitFor: Promise<unknown> | undefined = lxapp.userKnown && waitForUserCheck(),
) {
  cancelWaitingTaps()
  const countAtTap = navigationCount
  await waitFor
  return countAtTap === navigationCount
}

/**
 * Whether a user is signed in. If not, it opens the sign-in page, unless the user has moved on during the user check.
 * It only waits for the sign-in inside a mini program.
 */
export async function checkLogin(autoLogin = true): Promise<boolean> {
  const countBefore = navigationCount
  await waitForUserCheck()
  const hasMovedOn = countBefore !== navigationCount
  if (lxapp.isLogin || !autoLogin || hasMovedOn) return lxapp.isLogin
  if (await retryUserCheck()) return lxapp.isLogin
  if (isWXMini()) await lxapp.wxmnAutoLogin()
  else openLogin()
  return lxapp.isLogin
}

/**
 * Repeats the user check if a sign-in is stored but the last check got no response. Returns whether it did so.
 * Callers at the same time share one check.
 */
async function retryUserCheck() {
  if (!getCookie('token') || !lxapp.userUnanswered) return false
  if (!lxapp.userKnown) void lxapp.checkUser()
  await waitForUserCheck()
  return true
}

/** Whether a user is signed in. If not, it opens the sign-in page and waits until that is closed. */
export async function ensureSignedIn(): Promise<boolean> {
  const isChecked = (await checkLogin(false)) || (await retryUserCheck())
  if (!isChecked && !checkPageOpened('login')) await showPage({ page: 'login' })
  return checkLogin(false)
}

let runningSignOut: Promise<void> | undefined

/**
 * Signs out on this device. Several responses can report an expired sign-in at once, so calls during a running
 * sign-out share it.
 */
export function logout(autoLogin = true): Promise<void> {
  runningSignOut ??= signOut(autoLogin).finally(() => (runningSignOut = undefined))
  return runningSignOut
}

async function signOut(autoLogin: boolean) {
  // Without this condition the client could loop: pages load their data again after a sign-out, and if that needs a
  // sign-in, it signs out again.
  if (lxapp.isLogin || getCookie('token')) {
    lxapp.leave()
    // Every open form resets itself before the sign-in page opens.
    await lxapp.event.run(EVENT_LOGOUT)
  }
  if (autoLogin) openLogin()
}

/** Opens the sign-in page unless it is already open. */
export function openLogin() {
  if (!checkPageOpened('login')) void showPage({ page: 'login' })
}
