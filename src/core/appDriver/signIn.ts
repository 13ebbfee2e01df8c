import { EVENT_LOGOUT } from '../constants'
import { checkPageOpened, getCookie, isWXMini } from '../comDriver'
import { lxapp } from '../lxapp'
import { showPage } from './pages'

/** The request that asks the server who is signed in; undefined while no such request runs. */
const runningUserCheck = () => lxapp.userKnown

export async function waitForUserCheck() {
  while (runningUserCheck()) await runningUserCheck()
}

/**
 * Grows whenever the user opens something or leaves a page. If a tap has a lower number, its page does not open any
 * more.
 */
let latestTapNumber = 0

/** Call this when a page opens or closes. Another page that is still loading then does not open any more. */
export function cancelWaitingTaps() {
  latestTapNumber++
}

/**
 * Call this if a tap can open something only after a `preparation`, e.g. the download of a page. Waits for the
 * preparation. Returns false if the user has tapped something else meanwhile: then do not open anything.
 */
export async function isStillWantedAfter(preparation: Promise<unknown>) {
  const thisTap = ++latestTapNumber
  await preparation
  return thisTap === latestTapNumber
}

/**
 * Returns whether a user is signed in. If nobody is, opens the sign-in page, provided that `mayAskUser` is true and the
 * user is still on the same page.
 */
export async function checkLogin(mayAskUser = true): Promise<boolean> {
  const tapNumberBefore = latestTapNumber
  await waitForUserCheck()
  if (lxapp.isLogin) return true
  const hasTappedElsewhere = latestTapNumber !== tapNumberBefore
  if (mayAskUser && !hasTappedElsewhere) await requestSignIn()
  return lxapp.isLogin
}

/** Opens the sign-in page. If the last user check got no response, repeats the check instead. */
async function requestSignIn() {
  if (hasUserCheckFailed()) await repeatUserCheck()
  else if (isWXMini()) await lxapp.wxmnAutoLogin()
  else openLogin()
}

/** Whether the last user check got no response. The sign-in that is stored on this device may still be valid. */
const hasUserCheckFailed = () => !!getCookie('token') && lxapp.userUnanswered

/** Afterwards, the user is signed in or has seen a message why not. */
async function repeatUserCheck() {
  if (!runningUserCheck()) void lxapp.checkUser()
  await waitForUserCheck()
}

async function isSignedIn() {
  await waitForUserCheck()
  return lxapp.isLogin
}

/** If nobody is signed in, opens the sign-in page and waits for its end. Then returns whether a user is signed in. */
export async function ensureSignedIn(): Promise<boolean> {
  if (await isSignedIn()) return true
  if (hasUserCheckFailed()) await repeatUserCheck()
  else if (!checkPageOpened('login')) await showPage({ page: 'login' })
  return isSignedIn()
}

let runningSignOut: Promise<void> | undefined

/**
 * Signs out on this device and opens the sign-in page. Several responses can report an expired sign-in at the same
 * time, so a second call during the sign-out only waits for its end.
 */
export function logout(opensSignInPage = true): Promise<void> {
  runningSignOut ??= signOut(opensSignInPage).finally(() => (runningSignOut = undefined))
  return runningSignOut
}

async function signOut(opensSignInPage: boolean) {
  // Prevents an endless loop: after a sign-out, pages load again, and a refused request calls this function again.
  if (lxapp.isLogin || getCookie('token')) {
    lxapp.leave()
    // The open pages remove the data of this user before the sign-in page opens.
    await lxapp.event.run(EVENT_LOGOUT)
  }
  if (opensSignInPage) openLogin()
}

export function openLogin() {
  if (!checkPageOpened('login')) void showPage({ page: 'login' })
}
