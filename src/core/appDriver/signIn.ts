import { EVENT_LOGOUT } from '../constants'
import { checkPageOpened, getCookie, isWXMini } from '../comDriver'
import { lxapp } from '../lxapp'
import { showPage } from './pages'

/** Waits until no user check is running. During a user check, the client does not know yet who is signed in. */
export async function waitForUserCheck() {
  while (lxapp.userKnown) await lxapp.userKnown
}

let navigationCount = 0

/**
 * Call this when the user goes to another page or tab. Earlier taps that still wait in `isTapStillValid` must then not
 * open their pages any more.
 */
export const cancelWaitingTaps = () => void navigationCount++

/**
 * Call this first when a tap opens a page. It waits for `preparation`, by default for a running user check. Then it
 * returns whether the page should still open: false if the user has tapped again or gone to another page meanwhile.
 */
export async function isTapStillValid(preparation: Promise<unknown> = waitForUserCheck()) {
  cancelWaitingTaps()
  const countAtTap = navigationCount
  await preparation
  return countAtTap === navigationCount
}

/**
 * Returns whether a user is signed in. If nobody is, it also asks the user to sign in. It does not ask if `autoLogin`
 * is false, or if the user has gone to another page during the user check.
 */
export async function checkLogin(autoLogin = true): Promise<boolean> {
  const countBefore = navigationCount
  await waitForUserCheck()
  const hasMovedOn = countBefore !== navigationCount
  const mayAskUser = autoLogin && !hasMovedOn
  if (!lxapp.isLogin && mayAskUser) await requestSignIn()
  return lxapp.isLogin
}

/** Inside a mini program, signs the user in automatically. Elsewhere, opens the sign-in page without waiting for it. */
async function requestSignIn() {
  const hasCheckedAgain = await retryUserCheck()
  if (hasCheckedAgain) return
  if (isWXMini()) await lxapp.wxmnAutoLogin()
  else openLogin()
}

/**
 * Repeats the user check if the last one got no response and a sign-in is stored, which may still be valid. Returns
 * whether it has repeated the check. Simultaneous calls share one check.
 */
async function retryUserCheck() {
  if (!getCookie('token') || !lxapp.userUnanswered) return false
  if (!lxapp.userKnown) void lxapp.checkUser()
  await waitForUserCheck()
  return true
}

const isSignedIn = () => checkLogin(false)

/** Like `checkLogin`, but waits until the user has closed the sign-in page. */
export async function ensureSignedIn(): Promise<boolean> {
  if (await isSignedIn()) return true
  const hasCheckedAgain = await retryUserCheck()
  if (!hasCheckedAgain && !checkPageOpened('login')) await showPage({ page: 'login' })
  return isSignedIn()
}

let runningSignOut: Promise<void> | undefined

/**
 * Signs out on this device and opens the sign-in page, unless `autoLogin` is false. Several responses can report an
 * expired sign-in at the same time. They all call this function, but the user is signed out only once.
 */
export function logout(autoLogin = true): Promise<void> {
  runningSignOut ??= signOut(autoLogin).finally(() => (runningSignOut = undefined))
  return runningSignOut
}

async function signOut(autoLogin: boolean) {
  // After a sign-out, pages load their data again. If the server then requires a sign-in, this function is called
  // again. Without this condition, the client would repeat this endlessly.
  if (lxapp.isLogin || getCookie('token')) {
    lxapp.leave()
    // Waits until every open form has removed the user's data. Only then the sign-in page opens.
    await lxapp.event.run(EVENT_LOGOUT)
  }
  if (autoLogin) openLogin()
}

/** Opens the sign-in page unless it is already open. */
export function openLogin() {
  if (!checkPageOpened('login')) void showPage({ page: 'login' })
}
