import { isForCustomers, showPage } from '@/core/appDriver'
import { lxapp } from '@/core/lxapp'
import { startParam } from '@/core/startParam'

/** What those who buy from the company see without a sign-in. */
const openToAll = ['search', 'wareView', 'cartView', 'preferCouponCenter']
/** The pages of an order that an address can name; the customers' others live on what their opener hands over. */
const ofAnOrder = ['billView', 'backView', 'orderPay']

const needsNobody = (page: string) =>
  page === 'login' || (isForCustomers() ? openToAll.includes(page) : page === 'regist')

/** Opens the page that the start address asks for, once, when somebody is there to see it. */
export async function openStartPage() {
  const page = lxapp.default_page
  if (!page || !(lxapp.isLogin || needsNobody(page))) return
  lxapp.default_page = ''
  const { customerPages } = await import('@/framework/pageTable/customers')
  if (Object.hasOwn(customerPages, page) && !ofAnOrder.includes(page)) return
  const param = startParam()
  void showPage({ ...param, page, dyncMode: !!param.dync })
}
