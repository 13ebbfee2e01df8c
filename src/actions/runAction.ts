import { checkLogin, showPage, isStillWantedAfter, waitForUserCheck } from '@/core/appDriver'
import { getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import type { PageParam, PageResult } from '@/core/pages'
import { checkLimit } from './limit'

/**
 * Runs an action, for example "edit a sales bill": opens its page if the user has the right to do this. The page gets
 * the parameters of the action. `param` can replace them, but not the name of the page. Returns the result of the page.
 */
export async function runAction(id: number, param: PageParam = {}): Promise<PageResult> {
  const isStillWanted = await isStillWantedAfter(waitForUserCheck())
  if (!isStillWanted) return
  // At start-up, the client asks the server whether the stored sign-in is still valid. If no response arrived,
  // `checkLogin` asks again.
  const hasUncheckedSignIn = !lxapp.isLogin && getCookie('token')
  if (hasUncheckedSignIn) {
    const isSignedIn = await checkLogin()
    if (!isSignedIn) return
  }
  if (!checkLimit(id)) {
    // `checkLimit` has shown a message. If nobody is signed in, the sign-in page opens as well.
    void checkLogin()
    return
  }
  const action = lxapp.action[id]
  const page = action?.param.m_page
  if (!page) return
  const pageParam = { title: action.title, ...action.param, ...param }
  return showPage({ ...pageParam, page })
}
