import { EVENT_LOGOUT } from '../constants'
import { checkPageOpened, getCookie, isWXMini } from '../comDriver'
import { lxapp } from '../lxapp'
import { showPage } from './pages'

/** The running user check, which asks the server who is signed in. Undefined if no check is running. */
const runningUserCheck = () => lxapp.userKnown

export async function waitForUserCheck() {
  while (runningUserCheck()) await runningUserCheck()
}

/**
 * Grows whenever the user opens something or leaves a page. If the number has changed while a page was loading, that
 * page does not open.
 */
let latestTapNumber = 0

/** Call this when a page opens or closes. Pages that are still loading after an earlier tap then do not open. */
export function cancelWaitingTaps() {
  latestTapNumber++
}

/**
 * Waits for the `preparation` of what a tap opens, e.g. the download of a page. Returns false if the user has tapped
 * something else meanwhile: then do not open anything.
 */
export async function isStillWantedAfter(preparation: Promise<unknown>) {
  const thisTap = ++latestTapNumber
  await preparation
  return thisTap === latestTapNumber
}

/**
 * Returns whether a user is signed in. If nobody is, also opens the sign-in page. The sign-in page stays closed if
 * `mayAskUser` is false or the user has tapped something else meanwhile.
 */
export async function checkLogin(mayAskUser = true): Promise<boolean> {
  const tapNumberBefore = latestTapNumber
  await waitForUserCheck()
  if (lxapp.isLogin) return true
  const hasTappedElsewhere = latestTapNumber !== tapNumberBefore
  if (mayAskUser && !hasTappedElsewhere) await requestSignIn()
  return lxapp.isLogin
}

/** Opens the sign-in page. If the server did not respond when asked who is signed in, asks again instead. */
async function requestSignIn() {
  if (hasUserCheckFailed()) await repeatUserCheck()
  else if (isWXMini()) await lxapp.wxmnAutoLogin()
  else openLogin()
}

/** True if the server did not respond when asked who is signed in. The stored sign-in may still be valid. */
const hasUserCheckFailed = () => !!getCookie('token') && lxapp.userUnanswered

/** Asks the server again who is signed in. If that fails, the user sees an error message. */
async function repeatUserCheck() {
  if (!runningUserCheck()) void lxapp.checkUser()
  await waitForUserCheck()
}

async function isSignedIn() {
  await waitForUserCheck()
  return lxapp.isLogin
}

/**
 * Returns whether a user is signed in. If nobody is, first opens the sign-in page, or repeats the user check if the
 * server did not respond to it.
 */
export async function ensureSignedIn(): Promise<boolean> {
  if (await isSignedIn()) return true
  if (hasUserCheckFailed()) await repeatUserCheck()
  else if (!checkPageOpened('login')) await showPage({ page: 'login' })
  return isSignedIn()
}

let runningSignOut: Promise<void> | undefined

/**
 * Signs out on this device and opens the sign-in page. Several responses can report an expired sign-in at the same
 * time, so calls during a sign-out do not start another one.
 */
export function logout(opensSignInPage = true): Promise<void> {
  runningSignOut ??= signOut(opensSignInPage).finally(() => (runningSignOut = undefined))
  return runningSignOut
}

async function signOut(opensSignInPage: boolean) {
  // Prevents an endless loop: after a sign-out, pages load again, and a refused request calls this function again.
  if (lxapp.isLogin || getCookie('token')) {
    lxapp.leave()
    // On this event, the main page removes the data of this user.
    await lxapp.event.run(EVENT_LOGOUT)
  }
  if (opensSignInPage) openLogin()
}

export function openLogin() {
  if (!checkPageOpened('login')) void showPage({ page: 'login' })
}
