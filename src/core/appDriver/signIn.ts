import { EVENT_LOGOUT } from '../constants'
import { checkPageOpened, getCookie, isWXMini } from '../comDriver'
import { lxapp } from '../lxapp'
import { showPage } from './pages'

/** The request that asks the server who is signed in ("user check"). Undefined while no such request runs. */
const runningUserCheck = () => lxapp.userKnown

/** Waits until the client knows who is signed in. */
export async function waitForUserCheck() {
  while (runningUserCheck()) await runningUserCheck()
}

/** The number of the latest tap. Pages that were opened by earlier taps must not appear any more. */
let latestTap = 0

/**
 * Prevents pages from opening late. After a tap, it can take seconds until the tapped page is ready to open. If the
 * user goes to another page or tab meanwhile, call this function, so that the tapped page does not open any more.
 */
export const cancelWaitingTaps = () => void latestTap++

/**
 * Call this when the user taps something that cannot open at once. Waits for `preparation`, e.g. until the page is
 * loaded. Returns false if the user has tapped again or gone to another page meanwhile. Then nothing must open.
 */
export async function isStillWantedAfter(preparation: Promise<unknown>) {
  cancelWaitingTaps()
  const thisTap = latestTap
  await preparation
  return thisTap === latestTap
}

/**
 * Returns whether a user is signed in. If nobody is signed in, asks the user to sign in. Does not ask if `mayAskUser`
 * is false, or if the user has gone to another page while this function was waiting for the user check.
 */
export async function checkLogin(mayAskUser = true): Promise<boolean> {
  const tapBefore = latestTap
  await waitForUserCheck()
  const hasMovedOn = tapBefore !== latestTap
  if (!lxapp.isLogin && mayAskUser && !hasMovedOn) await requestSignIn()
  return lxapp.isLogin
}

/**
 * Asks the server again who is signed in, if it did not respond the last time. Otherwise opens the sign-in page. Only
 * inside a WeChat mini program, this function also waits until the user has closed that page.
 */
async function requestSignIn() {
  const hasCheckedAgain = await retryUserCheck()
  // After the repeated check, either the user is signed in, or the check has already shown a message why not.
  if (hasCheckedAgain) return
  if (isWXMini()) await lxapp.wxmnAutoLogin()
  else openLogin()
}

/**
 * Repeats the user check if the last one got no response and the device has a stored sign-in, which may still be valid.
 * Returns whether the check was repeated.
 */
async function retryUserCheck() {
  const hasStoredSignIn = !!getCookie('token')
  const gotNoResponse = lxapp.userUnanswered
  if (!hasStoredSignIn || !gotNoResponse) return false
  if (!runningUserCheck()) void lxapp.checkUser()
  await waitForUserCheck()
  return true
}

async function isSignedIn() {
  await waitForUserCheck()
  return lxapp.isLogin
}

/** Like `checkLogin`, but waits until the user has closed the sign-in page. */
export async function ensureSignedIn(): Promise<boolean> {
  if (await isSignedIn()) return true
  const hasCheckedAgain = await retryUserCheck()
  const mustAskUser = !hasCheckedAgain && !checkPageOpened('login')
  if (mustAskUser) await showPage({ page: 'login' })
  return isSignedIn()
}

let runningSignOut: Promise<void> | undefined

/**
 * Signs out on this device. Then opens the sign-in page, unless `opensSignInPage` is false. Several responses can
 * report an expired sign-in at the same time. They all call this function, but the user is signed out only once.
 */
export function logout(opensSignInPage = true): Promise<void> {
  runningSignOut ??= signOut(opensSignInPage).finally(() => (runningSignOut = undefined))
  return runningSignOut
}

async function signOut(opensSignInPage: boolean) {
  // After a sign-out, the open pages load their data again. The server may refuse that because nobody is signed in, and
  // each refusal calls this function again. Without this condition, that would never end.
  if (lxapp.isLogin || getCookie('token')) {
    lxapp.leave()
    // Every open form removes the user's data now, before the sign-in page opens.
    await lxapp.event.run(EVENT_LOGOUT)
  }
  if (opensSignInPage) openLogin()
}

export function openLogin() {
  if (!checkPageOpened('login')) void showPage({ page: 'login' })
}
