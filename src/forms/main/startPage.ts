import { isCustomerApp, openLogin, showPage } from '@/core/appDriver'
import { lxapp } from '@/core/lxapp'
import { getStartParams } from '@/core/startParam'

/** Pages that customers can see without a sign-in, if it is known which company sells to them. */
const pagesWithoutSignIn = ['search', 'wareView', 'cartView', 'preferCouponCenter']
/** Pages that a link can open for customers. Other pages need data from the page that opens them. */
const customerStartPages = [...pagesWithoutSignIn, 'billView', 'backView', 'orderPay', 'webPage']

function opensWithoutSignIn(page: string) {
  if (page === 'login') return true
  if (!isCustomerApp()) return page === 'regist'
  return !!lxapp.tenant_app?.id && pagesWithoutSignIn.includes(page)
}

/**
 * Opens the page that is named in the URL with which the web app was started (`default_page`), but only once. Most
 * pages can open only when a user is signed in, so this function is called each time the server has told who is signed
 * in.
 */
export function openStartPage() {
  const page = lxapp.default_page
  const canOpen = lxapp.isLogin || opensWithoutSignIn(page)
  if (!page || !canOpen) return
  lxapp.default_page = ''
  if (page === 'login') return openLogin()
  const isAllowed = !isCustomerApp() || customerStartPages.includes(page)
  if (!isAllowed) return
  const param = getStartParams()
  void showPage({ ...param, page, dyncMode: !!param.dync, isStart: true })
}
