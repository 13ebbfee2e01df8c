import { checkLogin, showPage, isTapStillValid } from '@/core/appDriver'
import { getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import type { PageParam, PageResult } from '@/core/pages'
import { checkLimit } from './limit'

/**
 * Opens the page of an action if the user has the right to run it. `param` overrides the action's own parameters, but
 * not its page. Returns the same as `showPage`.
 */
export async function runAction(id: number, param: PageParam = {}): Promise<PageResult> {
  if (!(await isTapStillValid())) return
  if (!lxapp.isLogin && getCookie('token') && !(await checkLogin())) return
  // If the action was refused because nobody is signed in, the sign-in page opens.
  if (!checkLimit(id)) {
    void checkLogin()
    return
  }
  const action = lxapp.action[id]
  if (!action?.param.m_page) return
  return showPage({ title: action.title, ...action.param, ...param, page: action.param.m_page })
}
