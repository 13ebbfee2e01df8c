import { isForCustomers, openLogin, showPage } from '@/core/appDriver'
import { lxapp } from '@/core/lxapp'
import { startParam } from '@/core/startParam'

/** What those who buy from a company see without a sign-in, once it is known which. */
const openToAll = ['search', 'wareView', 'cartView', 'preferCouponCenter']
/** All that an address can name for them; the other pages of theirs live on what their opener hands over. */
const forCustomers = [...openToAll, 'billView', 'backView', 'orderPay', 'webPage']

function needsNobody(page: string) {
  if (page === 'login') return true
  return isForCustomers() ? !!lxapp.tenant_app?.id && openToAll.includes(page) : page === 'regist'
}

/** Opens the page that the start address asks for, once, when somebody is there to see it. */
export function openStartPage() {
  const page = lxapp.default_page
  if (!page || !(lxapp.isLogin || needsNobody(page))) return
  lxapp.default_page = ''
  if (page === 'login') return openLogin()
  if (isForCustomers() && !forCustomers.includes(page)) return
  const param = startParam()
  void showPage({ ...param, page, dyncMode: !!param.dync, isStart: true })
}
