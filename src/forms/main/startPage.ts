import { isCustomerApp, openLogin, showPage } from '@/core/appDriver'
import { lxapp } from '@/core/lxapp'
import { startParam } from '@/core/startParam'

/** What those who buy from a company see without a sign-in, once it is known which. */
const pagesWithoutSignIn = ['search', 'wareView', 'cartView', 'preferCouponCenter']
/** All that an address can name for them; the other pages of theirs live on what their opener hands over. */
const customerStartPages = [...pagesWithoutSignIn, 'billView', 'backView', 'orderPay', 'webPage']

function opensWithoutSignIn(page: string) {
  if (page === 'login') return true
  return isCustomerApp()
    ? !!lxapp.tenant_app?.id && pagesWithoutSignIn.includes(page)
    : page === 'regist'
}

/** Opens the page that the start address asks for, once, when somebody is there to see it. */
export function openStartPage() {
  const page = lxapp.default_page
  if (!page || !(lxapp.isLogin || opensWithoutSignIn(page))) return
  lxapp.default_page = ''
  if (page === 'login') return openLogin()
  if (isCustomerApp() && !customerStartPages.includes(page)) return
  const param = startParam()
  void showPage({ ...param, page, dyncMode: !!param.dync, isStart: true })
}
