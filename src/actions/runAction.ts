import { checkLogin, showPage, isTapStillValid } from '@/core/appDriver'
import { getCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import type { PageParam, PageResult } from '@/core/pages'
import { checkLimit } from './limit'

/**
 * Opens the page of an action, where the operator has the right to it. What the caller gives wins over
 * the action's own parameters, but never changes its page. Settles like `showPage`.
 */
export async function runAction(id: number, param: PageParam = {}): Promise<PageResult> {
  if (!(await isTapStillValid())) return
  if (!lxapp.isLogin && getCookie('token') && !(await checkLogin())) return
  // Who is refused for want of a sign-in is led to it.
  if (!checkLimit(id)) return void checkLogin()
  const action = lxapp.action[id]
  if (!action?.param.m_page) return
  return showPage({ title: action.title, ...action.param, ...param, page: action.param.m_page })
}
