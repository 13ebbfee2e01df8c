import { checkLogin, showPage, isStillWantedAfter, waitForUserCheck } from '@/core/appDriver'
import { getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import type { PageParam, PageResult } from '@/core/pages'
import { checkLimit } from './limit'

/**
 * Runs an action, e.g. "edit a sales bill": opens the action's page if the user has the right, and returns the page's
 * result. Values in `param` replace the action's own page parameters of the same name.
 */
export async function runAction(id: number, param: PageParam = {}): Promise<PageResult> {
  const isStillWanted = await isStillWantedAfter(waitForUserCheck())
  if (!isStillWanted) return
  // If the server has not confirmed the stored sign-in, `checkLogin` asks the server again or opens the sign-in page.
  const hasUncheckedSignIn = !lxapp.isLogin && getCookie('token')
  if (hasUncheckedSignIn) {
    const isSignedIn = await checkLogin()
    if (!isSignedIn) return
  }
  if (!checkLimit(id)) {
    // `checkLimit` has told the user that the right is missing. If nobody is signed in, the sign-in page opens, too.
    void checkLogin()
    return
  }
  const action = lxapp.action[id]
  const page = action?.param.m_page
  if (!page) return
  const pageParam = { title: action.title, ...action.param, ...param }
  return showPage({ ...pageParam, page })
}
