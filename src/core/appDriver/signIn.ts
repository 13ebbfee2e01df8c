import { EVENT_LOGOUT } from '../constants'
import { checkPageOpened, getCookie, isWXMini } from '../comDriver'
import { lxapp } from '../lxapp'
import { showPage } from './pages'

/**
 * Waits until the client knows who is signed in. `lxapp.userKnown` is a promise while the client is asking the server
 * for that ("user check"), and otherwise undefined.
 */
export async function waitForUserCheck() {
  while (lxapp.userKnown) await lxapp.userKnown
}

/** Counts the user's taps. If the number changes while a page is being prepared, the user does not want it any more. */
let tapCount = 0

/**
 * Call this when the user goes to another page or tab. A page that was tapped earlier, but is not ready yet, then does
 * not open any more.
 */
export function cancelWaitingTaps() {
  tapCount++
}

/**
 * Call this when the user taps something that cannot open at once. Waits for `preparation`, e.g. until the page is
 * loaded. Returns false if the user has tapped something else meanwhile. Then nothing must open.
 */
export async function isStillWantedAfter(preparation: Promise<unknown>) {
  const thisTap = ++tapCount
  await preparation
  return thisTap === tapCount
}

/**
 * Returns whether a user is signed in. If not, opens the sign-in page, unless `mayAskUser` is false or the user has
 * gone to another page meanwhile.
 */
export async function checkLogin(mayAskUser = true): Promise<boolean> {
  const tapCountBefore = tapCount
  await waitForUserCheck()
  if (lxapp.isLogin) return true
  const hasTappedElsewhere = tapCount !== tapCountBefore
  if (mayAskUser && !hasTappedElsewhere) await requestSignIn()
  return lxapp.isLogin
}

/**
 * Opens the sign-in page. If the server has not told yet whether the stored sign-in is valid, asks the server again
 * instead.
 */
async function requestSignIn() {
  const hasCheckedAgain = await repeatFailedUserCheck()
  // After the repeated check, the user is signed in, or has seen a message why not.
  if (hasCheckedAgain) return
  if (isWXMini()) await lxapp.wxmnAutoLogin()
  else openLogin()
}

/**
 * Asks the server again who is signed in, if the last such request got no response. Returns false if there was nothing
 * to repeat.
 */
async function repeatFailedUserCheck() {
  const hasStoredSignIn = !!getCookie('token')
  const hasFailed = hasStoredSignIn && lxapp.userUnanswered
  if (!hasFailed) return false
  const isAlreadyRepeated = !!lxapp.userKnown
  if (!isAlreadyRepeated) void lxapp.checkUser()
  await waitForUserCheck()
  return true
}

async function isSignedIn() {
  await waitForUserCheck()
  return lxapp.isLogin
}

/** Returns whether a user is signed in. If not, opens the sign-in page first and waits until the user has closed it. */
export async function ensureSignedIn(): Promise<boolean> {
  if (await isSignedIn()) return true
  const hasCheckedAgain = await repeatFailedUserCheck()
  const opensSignInPage = !hasCheckedAgain && !checkPageOpened('login')
  if (opensSignInPage) await showPage({ page: 'login' })
  return isSignedIn()
}

let runningSignOut: Promise<void> | undefined

/**
 * Signs out on this device. Then opens the sign-in page, unless `opensSignInPage` is false. Several responses can
 * report an expired sign-in at the same time, so a second call during the sign-out only waits for the first.
 */
export function logout(opensSignInPage = true): Promise<void> {
  runningSignOut ??= signOut(opensSignInPage).finally(() => (runningSignOut = undefined))
  return runningSignOut
}

async function signOut(opensSignInPage: boolean) {
  // The sign-out makes open pages load their data again. If the server refuses that because nobody is signed in, this
  // function is called again. This condition prevents an endless loop.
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
