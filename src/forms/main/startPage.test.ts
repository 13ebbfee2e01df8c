import { expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { openStartPage } from './startPage'

const STAFF = 23
const CUSTOMERS = 101

test.each<
  [what: string, app_id: number, isLogin: boolean, page: string, opens: boolean, company?: number]
>([
  ['staff sign in first', STAFF, false, 'billList', false],
  ['staff see any page then', STAFF, true, 'billList', true],
  ['who founds a company has no sign-in yet', STAFF, false, 'regist', true],
  ['customers see a ware without a sign-in', CUSTOMERS, false, 'wareView', true],
  ['but not before it is known of which company', CUSTOMERS, false, 'wareView', false, 0],
  ['customers found no company', CUSTOMERS, false, 'regist', false],
  ['an order is for its customer', CUSTOMERS, false, 'billView', false],
  ['who is signed in then', CUSTOMERS, true, 'billView', true],
  ['a page that lives on its opener stays closed', CUSTOMERS, true, 'orderCreate', false],
  ["staff's pages are not for customers", CUSTOMERS, true, 'billList', false],
  ['a designed page is for both', CUSTOMERS, true, 'webPage', true],
])('%s', async (_, app_id, isLogin, page, opens, company = 57) => {
  const openPage = vi.fn(async () => undefined)
  Object.assign(lxapp, { app_id, isLogin, default_page: page, openPage })
  lxapp.tenant_app = { id: company } as never
  await openStartPage()
  await openStartPage()
  expect(openPage).toHaveBeenCalledTimes(opens ? 1 : 0)
})
