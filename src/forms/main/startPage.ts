import { isCustomerApp, openLogin, showPage } from '@/core/appDriver'
import { lxapp } from '@/core/lxapp'
import { getStartParams } from '@/core/startParam'

/** Pages that customers can see without a sign-in, as long as the company is known. */
const pagesWithoutSignIn = ['search', 'wareView', 'cartView', 'preferCouponCenter']
/** Pages that a link can open for customers. Some other pages need data from the page that opens them. */
const customerStartPages = [...pagesWithoutSignIn, 'billView', 'backView', 'orderPay', 'webPage']

function opensWithoutSignIn(page: string) {
  if (page === 'login') return true
  if (!isCustomerApp()) return page === 'regist'
  return !!lxapp.tenant_app?.id && pagesWithoutSignIn.includes(page)
}

/**
 * Opens the page that the start URL names (`default_page`) as soon as the user may see this page. Call this each time
 * the server has told who is signed in.
 */
export function openStartPage() {
  const page = lxapp.default_page
  const mustSignInFirst = !lxapp.isLogin && !opensWithoutSignIn(page)
  if (!page || mustSignInFirst) return
  lxapp.default_page = ''
  if (page === 'login') return openLogin()
  const opensByLink = !isCustomerApp() || customerStartPages.includes(page)
  if (!opensByLink) return
  const param = getStartParams()
  void showPage({ ...param, page, dyncMode: !!param.dync, isStart: true })
}
