import { EVENT_LOGOUT } from '../constants'
import { checkPageOpened, getCookie, isWXMini } from '../comDriver'
import { lxapp } from '../lxapp'
import { showPage } from './pages'

/** Waits while the client is asking the server who is signed in ("user check"). */
export async function waitForUserCheck() {
  while (lxapp.userKnown) await lxapp.userKnown
}

let latestTap = 0

/**
 * Prevents pages from opening late. After a tap, it can take seconds until the tapped page is ready to open. If the
 * user goes to another page or tab meanwhile, call this function, so that the tapped page does not open any more.
 */
export const cancelWaitingTaps = () => void latestTap++

/**
 * Waits for `preparation` before a tapped page opens. By default, it waits until the client knows who is signed in.
 * Returns false if the user has tapped again or gone to another page meanwhile. The tapped page must then not open.
 */
export async function isLatestTapAfter(preparation: Promise<unknown> = waitForUserCheck()) {
  cancelWaitingTaps()
  const countAtTap = latestTap
  await preparation
  return countAtTap === latestTap
}

/**
 * Returns whether a user is signed in. If nobody is signed in, the user is asked to sign in, unless `autoLogin` is
 * false or the user has gone to another page while this function was waiting for the user check.
 */
export async function checkLogin(autoLogin = true): Promise<boolean> {
  const countBefore = latestTap
  await waitForUserCheck()
  const hasMovedOn = countBefore !== latestTap
  const mayAskUser = autoLogin && !hasMovedOn
  if (!lxapp.isLogin && mayAskUser) await requestSignIn()
  return lxapp.isLogin
}

/** Inside a mini program, signs the user in automatically. Elsewhere, opens the sign-in page without waiting for it. */
async function requestSignIn() {
  const hasCheckedAgain = await retryUserCheck()
  // If nobody is signed in after the repeated check, the check itself has already told the user why.
  if (hasCheckedAgain) return
  if (isWXMini()) await lxapp.wxmnAutoLogin()
  else openLogin()
}

/**
 * Asks the server again who is signed in, if the last user check got no response. This is only useful if the device has
 * a stored sign-in, which may still be valid. Returns whether the check was repeated.
 */
async function retryUserCheck() {
  const hasStoredSignIn = !!getCookie('token')
  if (!hasStoredSignIn || !lxapp.userUnanswered) return false
  const isCheckRunning = !!lxapp.userKnown
  if (!isCheckRunning) void lxapp.checkUser()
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
  // After a sign-out, the open pages load their data again. The server may refuse that because nobody is signed in, and
  // each refusal calls this function again. Without this condition, that would never end.
  if (lxapp.isLogin || getCookie('token')) {
    lxapp.leave()
    // Every open form removes the user's data now, before the sign-in page opens.
    await lxapp.event.run(EVENT_LOGOUT)
  }
  if (autoLogin) openLogin()
}

/** Opens the sign-in page unless it is already open. */
export function openLogin() {
  if (!checkPageOpened('login')) void showPage({ page: 'login' })
}
