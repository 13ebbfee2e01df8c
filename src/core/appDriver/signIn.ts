import { EVENT_LOGOUT } from '../constants'
import { checkPageOpened, getCookie, isWXMini } from '../comDriver'
import { lxapp } from '../lxapp'
import { showPage } from './pages'

/** While a user check runs nobody knows who is signed in; a newer one is waited for too. */
export async function userKnown() {
  while (lxapp.userKnown) await lxapp.userKnown
}

let steps = 0

/** Something else is seen from now on, or soon: a tap that still waits was meant for what was there before. */
export const moveOn = () => ++steps

/** Lets a tap that opens a page wait, for the user check unless told. Answers whether it still counts then. */
export async function tapCounts(
  wait: Promise<unknown> | undefined = lxapp.userKnown && userKnown(),
) {
  const step = moveOn()
  await wait
  return step === steps
}

/**
 * Whether an operator is signed in; asks for a sign-in where there is none, without waiting for it. Who has gone on
 * before that was known is not asked.
 */
export async function checkLogin(autoLogin = true): Promise<boolean> {
  const step = steps
  await userKnown()
  if (autoLogin && step === steps && !lxapp.isLogin && !(await askedAgain())) {
    if (isWXMini()) await lxapp.wxmnAutoLogin()
    else openLogin()
  }
  return lxapp.isLogin
}

/** Where nobody has said whether the stored sign-in still holds, that is asked once more, for all who wait. */
async function askedAgain() {
  if (!getCookie('token') || !lxapp.userUnanswered) return false
  if (!lxapp.userKnown) void lxapp.checkUser()
  await userKnown()
  return true
}

/** The same, but waits for the sign-in that it asks for. */
export async function signedIn(): Promise<boolean> {
  const isKnown = (await checkLogin(false)) || (await askedAgain())
  if (!isKnown && !checkPageOpened('login')) await showPage({ page: 'login' })
  return checkLogin(false)
}

let leaving: Promise<void> | undefined

/** Signs out on this device. Replies that report an expired sign-in together cause one sign-out. */
export function logout(autoLogin = true): Promise<void> {
  leaving ??= signOut(autoLogin).finally(() => (leaving = undefined))
  return leaving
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
